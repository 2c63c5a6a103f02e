/*
 * Holds the emoji of the picker in fixed categories and searches them in two ways.
 * `emojisOfCategories` looks at the names of the categories and answers at once. `emojisNamed`
 * looks at the names and tags of single emoji, for which it first loads a data set, so it answers
 * later. Both return only emoji that stand in the categories, in category order.
 */
import { emojiCode, splitEmoji } from '@/lib/text/emoji';

// The emoji that people can pick, by what they are looking for. Those with a skin tone stand without one.

interface EmojiCategory {
  key: string;
  label: string;
  icon: string;
  emojis: string[];
}

/**
 * The emoji are written as one string and split here. Segments aren't filtered, so a space or
 * letter in the string would become an entry of its own.
 */
const category = (key: string, label: string, icon: string, all: string): EmojiCategory => ({
  key,
  label,
  icon,
  emojis: splitEmoji(all).map(({ value }) => value),
});

/**
 * The order counts, as search results follow it. An emoji may stand in several categories, as ❤️
 * does in hearts and symbols, but only once within each.
 */
export const EMOJI_CATEGORIES: EmojiCategory[] = [
  category(
    'smileys',
    'Smileys',
    '😀',
    '😀😃😄😁😆😅🤣😂🙂🙃🫠😉😊😇🥰😍🤩😘😚🥲😋😛😜🤪😝🤑🤗🤭🫣🤫🤔🫡🤐🤨😐😑😶😶‍🌫️😏😒🙄😬😮‍💨🤥😌😔😪🤤😴😷🤒🤕🤢🤮🤧🥵🥶🥴😵😵‍💫🤯🤠🥳🥸😎🤓🧐😕😟🙁😮😲😳🥺🥹😨😰😥😢😭😱😖😣😞😓😩😫🥱😤😡😠🤬😈👿💀☠️💩🤡👹👻👽👾🤖',
  ),
  category(
    'hands',
    'Gestures',
    '👋',
    '👋🤚🖐️✋🖖👌🤌🤏✌️🤞🫰🤟🤘🤙👈👉👆🖕👇☝️🫵👍👎✊👊🤛🤜👏🙌🫶👐🤲🤝🙏✍️💅🤳💪🦵🦶👂👃🧠🫀🫁🦷🦴👀👁️👅👄💋',
  ),
  category('hearts', 'Love', '❤️', '❤️🧡💛💚💙🩵💜🤎🖤🩶🤍🩷💔❣️💕💞💓💗💖💘💝❤️‍🔥❤️‍🩹💌🌹💐💍💎💋🥰😍😘'),
  category(
    'animals',
    'Animals',
    '🐶',
    '🐶🐱🐭🐹🐰🦊🐻🐼🐻‍❄️🐨🐯🦁🐮🐷🐽🐸🐵🐒🦍🦧🐕🐩🐺🦝🐈🐅🐆🐴🐎🦄🦓🦌🐃🐄🐖🐗🐏🐑🐐🐪🐫🦙🦒🐘🦣🦏🦛🐇🐿️🦔🦇🦥🦦🦘🦃🐔🐓🐣🐤🐥🐦🐧🕊️🦅🦆🦢🦉🦤🦩🦚🦜🐌🦋🐛🐜🐝🪲🐞🦗🕷️🦂🦟🐊🐢🦎🐍🐲🐉🦕🦖🐳🐋🐬🐡🦭🐟🐠🦈🐙🦀🦞🦐🦑🦪',
  ),
  category(
    'food',
    'Food',
    '🍔',
    '🍏🍎🍐🍊🍋🍇🍈🍉🍌🍍🥭🍑🍒🍓🫐🥝🍅🫒🥥🥑🍆🥔🥕🌽🌶️🫑🥒🥬🥦🧄🧅🥜🌰🍞🥐🥖🥨🥯🥞🧇🧀🍖🍗🥩🥓🍔🍟🍕🌭🥪🌮🌯🥙🧆🥚🍳🥘🍲🫕🥣🥗🍿🧈🧂🥫🍦🍧🍨🍩🍪🎂🍰🧁🥧🍫🍬🍭🍮🍯🍱🍙🍚🍛🍜🍝🍠🍣🍤🍡🥟🥠🥡🥛☕🫖🍵🍶🍾🍷🍸🍹🍺🍻🥂🥃🥤🧋🧃🧉🧊🥢🍽️🍴🥄',
  ),
  category(
    'activities',
    'Activities',
    '⚽',
    '⚽🏀🏈⚾🥎🎾🏐🏉🥏🎱🎳🏏🏑🏒🥍🏓🏸🥊🥋🥅⛳⛸️🎣🤿🎽🎿🛷🥌🤺🏇⛷️🏂🏌️🏄🚣🏊⛹️🏋️🚴🚵🤸🤼🤽🤾🤹🎖️🏆🏅🥇🥈🥉🖼️🎨🧶🎼🎵🎶🎤🎧🎷🎺🎸🎹🎻🪕🥁🪘🎯🪁🎮🕹️🎰🎲🧩♟️🃏🎫🎟️🎪🎭',
  ),
  category(
    'travel',
    'Travel',
    '✈️',
    '🚗🚕🚙🚌🚎🚂🚃🚄🚅🚆🚇🚈🚉🚊🚝🚞🚋🚍🚐🚑🚒🚓🚔🚖🚘🛻🚚🚛🚜🏎️🏍️🛵🛺🚲🛴🛹🚏🛣️🛤️⛽🚨🚥🚦🛑🚧✈️🛩️🛫🛬🪂💺🚁🚟🚠🚡🛰️🚀🛸⚓🛟⛵🛶🚤🛳️⛴️🛥️🚢🌍🌎🌏🌐🗺️🧭🏟️🏛️🏗️🏘️🏠🏡🏥🏦🏨🏩🏫🏭🏯🏰💒🗼🗽⛪🕌🛕🕍⛩️🕋⛲⛺🌁🌃🏙️🌄🌅🌆🌇🌉♨️🎠🎡🎢🎪🏔️⛰️🌋🗻🏕️🏖️🏜️🏝️🏞️🛎️🧳',
  ),
  category(
    'objects',
    'Objects',
    '💡',
    '⌚📱📲💻⌨️☎️📞📟📠🔋🪫🔌🖥️🖨️🖱️🖲️💽💾💿📀🧮🎥🎞️📽️🎬📺📷📸📹📼🔍🔎🕯️💡🔦🏮🪔🔒🔓🔏🔐🔑🗝️🪙💰💴💵💶💷💸💳🧾💹✉️📧📨📩📤📥📦📫📪📬📭📮🗳️✏️✒️🖋️🖊️🖌️🖍️📝💼📁📂🗂️📅📆🗒️🗓️📇📈📉📊📋📌📍📎🖇️📏📐✂️🗃️🗄️🗑️📔📕📖📗📘📙📚📓📒📃📜📄📰🗞️📑🔖🏷️🔨🪓⛏️⚒️🛠️🗡️⚔️💣🪃🏹🛡️🪚🔧🪛🔩⚙️🗜️⚖️🦯🔗⛓️🪝🧰🧲🪜⚗️🧪🧫🧬🔬🔭📡💉🩸💊🩹🩼🩺🩻🚪🛗🪞🪟🛏️🛋️🪑🚽🪠🚿🛁🪤🪒🧴🧷🧹🧺🧻🪣🧼🫧🪥🧽🧯🛒🚬⚰️🪦⚱️🧿🪬🗿🪧🪪⏰⏱️⏲️🕰️⌛⏳🎁🎀🎈🎉🎊🛍️🎏🎐🧧🪄🧸🪅',
  ),
  category(
    'symbols',
    'Symbols',
    '✨',
    '❤️🧡💛💚💙💜🖤🤍🤎💔❣️💕💞💓💗💖💘💝💟💯💢💥💫💦💨🕳️💬👁️‍🗨️🗨️🗯️💭💤⚛️🕉️✡️☸️☯️✝️☦️☪️☮️🕎🔯♈♉♊♋♌♍♎♏♐♑♒♓⛎⚠️🚸⛔🚫🚭🚯🚱🚷🔞☢️☣️⬆️↗️➡️↘️⬇️↙️⬅️↖️↕️↔️↩️↪️⤴️⤵️🔃🔄🔙🔚🔛🔜🔝#️⃣*️⃣0️⃣1️⃣2️⃣3️⃣4️⃣5️⃣6️⃣7️⃣8️⃣9️⃣🔀🔁🔂▶️⏩⏭️⏯️◀️⏪⏮️🔼⏫🔽⏬⏸️⏹️⏺️⏏️🔅🔆📶📳📴✖️➕➖➗♾️‼️⁉️❓❔❕❗〰️🔴🟠🟡🟢🔵🟣🟤⚫⚪🟥🟧🟨🟩🟦🟪🟫⬛⬜◼️◻️🔶🔷🔸🔹🔺🔻🏁🚩🎌🏴🏳️',
  ),
];

/** Every emoji of the categories that are called so. */
export function emojisOfCategories(search: string): string[] {
  // An empty search is part of every name and so returns all categories. Emoji shared by two
  // matching categories come twice: "o" finds both hearts and symbols, and with them ❤️ two times.
  const wanted = search.trim().toLowerCase();
  return EMOJI_CATEGORIES.filter(
    ({ key, label }) => label.toLowerCase().includes(wanted) || key.includes(wanted),
  ).flatMap(({ emojis }) => emojis);
}

interface NamedEmoji {
  unicode: string;
  label: string;
  tags?: string[];
}

/** Emoji with a name or tag that begins like each word of the search. The names weigh too much to load before. */
export async function emojisNamed(search: string): Promise<string[]> {
  const { default: named } = await import('emojibase-data/en/compact.json');
  // "Red hear" becomes "red" and "hear", and each must begin some name. An empty search leaves one
  // empty word, which begins every name.
  const words = search.trim().toLowerCase().split(/\s+/);
  const found = new Set(
    (named as NamedEmoji[])
      .filter(({ label, tags = [] }) => {
        // Labels are cut at whatever is neither letter nor digit, while tags stay whole, so a tag
        // of several words is found only by its beginning.
        const names = [...label.toLowerCase().split(/[^\p{L}\d]+/u), ...tags];
        return words.every((word) => names.some((name) => name.startsWith(word)));
      })
      .map(({ unicode }) => emojiCode(unicode)),
  );
  // The set drops repeats between categories and keeps the order of first appearance.
  const all = new Set(EMOJI_CATEGORIES.flatMap(({ emojis }) => emojis));
  // Both sides go through `emojiCode`, so that the data set and the lists are compared in the same
  // form.
  return [...all].filter((emoji) => found.has(emojiCode(emoji)));
}
