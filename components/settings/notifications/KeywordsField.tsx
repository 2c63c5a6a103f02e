import { useState } from 'react';
import { TextField } from '@/components/ui/TextField';

/** No more fits the backend, which would refuse every other unsaved setting along with these. */
export const KEYWORDS_LENGTH = 2000;
const MOST_WORDS = 200;
const LONGEST_WORD = 200;

const wordsOf = (text: string) =>
  text
    .split(',')
    .map((word) => word.trim())
    .filter(Boolean);

/** A list of words, typed with commas between them. */
export function KeywordsField(props: {
  label: string;
  placeholder: string;
  words: string[];
  onChange: (words: string[]) => void;
}) {
  const { label, placeholder, words, onChange } = props;
  const [typed, setTyped] = useState('');
  // The text stays as typed, with a comma at its end, until other words come: from the backend, or by a reset.
  const text = wordsOf(typed).join() === words.join() ? typed : words.join(', ');
  const change = (next: string) => {
    const list = wordsOf(next);
    if (list.length > MOST_WORDS || list.some((word) => word.length > LONGEST_WORD)) return;
    setTyped(next);
    onChange(list);
  };
  return (
    <TextField
      label={label}
      placeholder={placeholder}
      autoCapitalize="none"
      maxLength={KEYWORDS_LENGTH}
      value={text}
      onChangeText={change}
    />
  );
}
