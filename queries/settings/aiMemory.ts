/*
 * Reads and writes what is kept about one person for the assistant: a communication style,
 * remembered facts, weighted topics and blocked topics. The lists are read through unwrap, while
 * the plain writes hand back the Supabase answer, whose error field the caller has to look at.
 * Topics pass through topicOf before they are stored or matched for deletion, so one spelling
 * leads to one row.
 */
import { made, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';

// What the assistant knows of a person. It reads all this by itself; the app sends none of it along.

export const getCommunicationStyle = async (): Promise<string> =>
  (await unwrap(supabase.from('my_user').select('ai_communication_style').single())).ai_communication_style ||
  'auto';

/**
 * Being async is what sends this: a Supabase query starts only once it is awaited or returned from
 * an async function.
 */
export const setCommunicationStyle = async (me: string, style: string) =>
  supabase.from('users').update({ ai_communication_style: style }).eq('id', me);

export const listFacts = (me: string, limit = 100) =>
  unwrap(
    supabase
      .from('ai_memory_facts')
      .select('id, fact')
      .eq('user_id', me)
      .order('added_at', { ascending: false })
      .limit(limit),
  );

/**
 * Without an id the field drops out of the JSON, and the database is left to fill it in.
 */
export const addFact = (me: string, fact: string, id?: string) =>
  made(supabase.from('ai_memory_facts').insert({ id, user_id: me, fact }));

export const deleteFact = async (id: string) => supabase.from('ai_memory_facts').delete().eq('id', id);

/** The one way a topic is spelled. */
export const topicOf = (typed: string) => typed.trim().toLowerCase();

export const listTopicPreferences = (me: string) =>
  unwrap(
    supabase
      .from('ai_topic_preferences')
      .select('topic, weight')
      .eq('user_id', me)
      .order('weight', { ascending: false }),
  );

/** A weight of 0 takes the topic off the list. */
export async function setTopicWeight(me: string, topic: string, weight: number) {
  const topics = supabase.from('ai_topic_preferences');
  const row = { user_id: me, topic: topicOf(topic) };
  // Setting " Jazz " to 0 deletes the row "jazz"; where there is no such row, nothing happens and
  // no error comes back.
  if (weight === 0) return topics.delete().match(row);
  return topics.upsert(
    { ...row, weight, updated_at: new Date().toISOString() },
    { onConflict: 'user_id,topic' },
  );
}

export const listBlockedTopics = async (me: string) =>
  (await unwrap(supabase.from('ai_blocked_topics').select('topic').eq('user_id', me))).map(
    (row) => row.topic,
  );

/**
 * Blocking a topic twice leaves the first row as it is, since duplicates are ignored.
 */
export const blockTopic = async (me: string, topic: string) =>
  supabase
    .from('ai_blocked_topics')
    .upsert({ user_id: me, topic: topicOf(topic) }, { onConflict: 'user_id,topic', ignoreDuplicates: true });

export const unblockTopic = async (me: string, topic: string) =>
  supabase
    .from('ai_blocked_topics')
    .delete()
    .match({ user_id: me, topic: topicOf(topic) });
