import { useState } from 'react';
import { TextField } from '@/components/ui/TextField';

/** A list of words, typed with commas between them. */
export function KeywordsField(props: {
  label: string;
  placeholder: string;
  words: string[];
  onChange: (words: string[]) => void;
}) {
  const { label, placeholder, words, onChange } = props;
  // The text stays as typed: a comma at its end must not vanish under the next word.
  const [text, setText] = useState(words.join(', '));
  return (
    <TextField
      label={label}
      placeholder={placeholder}
      autoCapitalize="none"
      value={text}
      onChangeText={(typed) => {
        setText(typed);
        onChange(
          typed
            .split(',')
            .map((word) => word.trim())
            .filter(Boolean),
        );
      }}
    />
  );
}
