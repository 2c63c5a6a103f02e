import { type Load, useLoad } from '@/components/ui/load/useLoad';
import { getForm, listFormQuestions, listResponses } from '@/queries/workspace/forms';

async function readOwnForm(id: string) {
  const form = await getForm(id);
  if (!form) return null;
  const [questions, responses] = await Promise.all([listFormQuestions(id), listResponses(id)]);
  return { form, questions, responses };
}

type OwnForm = NonNullable<Awaited<ReturnType<typeof readOwnForm>>>;

/** What the parts of the owner's view are given. */
export interface OwnFormProps {
  own: OwnForm;
  load: Load<OwnForm | null>;
}

/** A form with its questions and responses; `null` unless it is mine. */
export const useOwnForm = (id: string) => useLoad(['form', id], () => readOwnForm(id));
