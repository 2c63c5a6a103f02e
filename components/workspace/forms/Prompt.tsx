import { Words } from '@/components/ui/display/Words';
import type { Question } from '@/queries/workspace/forms';

/** The words of a question, with a star when it needs an answer. */
export function Prompt({ question, number }: { question: Question; number?: number }) {
  return (
    <Words kind="title">
      {number ? `${number}. ${question.prompt}` : question.prompt}
      {question.required && (
        <Words kind="title" tone="danger">
          {' *'}
        </Words>
      )}
    </Words>
  );
}
