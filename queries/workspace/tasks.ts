/*
 * Keeps tasks that may have been made from a chat message. Both lists start from one query, which
 * embeds the message with its sender and conversation, and flatten each row into a MessageTask.
 * done_at divides them: null means open, a time means done, and the done list is paged backwards
 * by that time. Text is tidied in one place before it is stored.
 */
import { changed, made, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

/** The message that a task was made from. */
export interface TaskSource {
  conversation_id: string;
  conversation_type: string | null;
  conversation_name: string | null;
  sender_name: string | null;
  snippet: string | null;
}

export interface MessageTask {
  id: string;
  title: string;
  notes: string | null;
  due_at: string | null;
  done_at: string | null;
  /** None for a typed task, and once the message is gone or closed to me. */
  source: TaskSource | null;
}

interface TaskText {
  title: string;
  notes: string;
  due_at: string | null;
}

/**
 * The open list has no further pages, so what goes beyond this is cut from its end, where the
 * oldest tasks without a date are.
 */
const MOST_OPEN = 200;
/**
 * A page with fewer tasks than this is the last one.
 */
export const MESSAGE_TASKS_PAGE_SIZE = 50;
const SNIPPET_LENGTH = 120;
/** Their content is the app's own record, not words. */
const WORDLESS = ['audio', 'location', 'contact', 'call'];

/**
 * Only the common start: each list adds its own filter, order and limit. The names after the
 * exclamation marks tell which foreign key to follow, as is needed where two tables are linked in
 * more than one way.
 */
const readTasks = () =>
  supabase
    .from('message_tasks')
    .select(
      'id, title, notes, due_at, done_at, messages(conversation_id, content, media_type, users!messages_sender_id_fkey(display_name, username), conversations!messages_conversation_id_fkey(type, name))',
    );

/**
 * Derived from the query, so that withSource is checked against the columns that are really
 * selected.
 */
type ReadTask = NonNullable<Awaited<ReturnType<typeof readTasks>>['data']>[number];

function withSource({ messages: message, ...task }: ReadTask): MessageTask {
  if (!message) return { ...task, source: null };
  // A message without a media type is not a wordless one, so its content is kept.
  const words = WORDLESS.includes(message.media_type ?? '') ? null : message.content;
  // White space is joined before the cut, so that line breaks and indents don't use up the 120
  // characters. The sender's username stands in where there is no display name.
  const source = {
    conversation_id: message.conversation_id,
    conversation_type: message.conversations?.type ?? null,
    conversation_name: message.conversations?.name ?? null,
    sender_name: message.users?.display_name ?? message.users?.username ?? null,
    snippet: words?.replace(/\s+/g, ' ').trim().slice(0, SNIPPET_LENGTH) ?? null,
  };
  return { ...task, source };
}

/** The next due first, then those without a date, newest first. */
export async function listOpenTasksWithSource(): Promise<MessageTask[]> {
  const tasks = await unwrap(
    readTasks()
      .is('done_at', null)
      .order('due_at', { nullsFirst: false })
      .order('created_at', { ascending: false })
      .limit(MOST_OPEN),
  );
  return tasks.map(withSource);
}

/** A page of them, the last finished first. */
export async function listDoneTasksWithSource(before?: string | null): Promise<MessageTask[]> {
  // Not sent until it is awaited, so a further filter can still be added below.
  const page = readTasks()
    .not('done_at', 'is', null)
    .order('done_at', { ascending: false })
    .limit(MESSAGE_TASKS_PAGE_SIZE);
  // Expects the done_at of the last task already shown. Only strictly earlier ones follow, so that
  // task doesn't come twice; without it, this is the first page.
  return (await unwrap(before ? page.lt('done_at', before) : page)).map(withSource);
}

/**
 * Trims the title before cutting it, so that leading blanks don't count towards the 300
 * characters. Only these three fields are picked, so an edit never touches done_at.
 */
const tidy = ({ title, notes, due_at }: TaskText) => ({
  title: title.trim().slice(0, 300),
  notes: notes.trim() || null,
  due_at,
});

/** Without a message it is a personal task. */
export const createTaskFromMessage = (messageId: string | null, task: TaskText, id: string) =>
  made(supabase.from('message_tasks').insert({ id, message_id: messageId, ...tidy(task) }));

export const updateTask = (taskId: string, task: TaskText) =>
  changed(supabase.from('message_tasks').update(tidy(task)).eq('id', taskId).select('id'));

/**
 * Marking a done task again gives it a new time, which moves it to the top of the done list.
 */
export const markTaskDone = (taskId: string, done: boolean) =>
  changed(
    supabase
      .from('message_tasks')
      .update({ done_at: done ? new Date().toISOString() : null })
      .eq('id', taskId)
      .select('id'),
  );

export const deleteTask = (taskId: string) =>
  changed(supabase.from('message_tasks').delete().eq('id', taskId).select('id'));

/**
 * The filter is what spares the open tasks. No rows are asked back, so the caller can't tell how
 * many went.
 */
export const clearDoneTasks = () => supabase.from('message_tasks').delete().not('done_at', 'is', null);
