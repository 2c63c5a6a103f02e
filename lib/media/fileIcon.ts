import type { IconName } from '@/lib/look/icons';

const ICONS: [icon: IconName, extensions: string][] = [
  ['document-text', 'pdf'],
  ['document-text-outline', 'doc docx odt rtf txt md'],
  ['grid', 'xls xlsx csv numbers'],
  ['easel', 'ppt pptx key'],
  ['archive', 'zip tar gz 7z rar'],
];

/** The icon of a file, by the end of its name. */
export function fileIcon(name: string | null): IconName {
  const extension = name?.split('.').at(-1)?.toLowerCase() ?? '';
  return ICONS.find(([, known]) => known.split(' ').includes(extension))?.[0] ?? 'document';
}
