/**
 * Holds the community rules as one template string in the plain form that parseLegal reads, so the
 * layout is part of the data. An empty line ends a block: without the one after "Don't:", the list
 * would run into the paragraph. Only the first line of the opening box carries "> ", because just
 * that one mark is cut off. The twelfth heading becomes "12. No spam" with the id "no-spam", so
 * moving a section changes its number but not its anchor. {contact} is filled in before links are
 * read, and legal.test.ts expects one mail link from it. A backtick in the text would end the
 * string.
 */
export default `
> **In short.** Treat people as you want to be treated. Don't threaten, cheat, expose or exploit anyone. Ask before you
share what belongs to somebody else. Report what breaks these rules.

These rules hold everywhere on Vantiro: in chats, groups, channels, calls, rooms, streams, stories, profiles and offers.
They belong to the [Terms of Service](/terms).

## Respect people

You can disagree, joke and criticise. Remember that there is a person on the other side.

- Speak about what somebody said, not about what they are.
- Accept a no, and stop when somebody asks you to.
- Don't come back with another account after somebody blocked you.
- Keep in mind that people from many countries and beliefs meet here.

## No bullying or harassment

Nobody has to put up with being hunted or humiliated. Don't:

- insult or mock somebody again and again;
- call on others to attack a person;
- write to somebody who has made clear that they don't want it;
- send sexual remarks or pictures that were not asked for;
- wish somebody illness, harm or death.

## No hate

Don't attack people for what they are: their origin, skin colour, religion, sex, gender identity, sexual orientation,
disability or illness. That includes:

- calling them less than human;
- asking for them to be shut out, hurt or driven away;
- slurs that are meant to degrade;
- praise for people or groups who stand for such hate.

## Nothing that harms children

We remove it, ban the account and report it to the authorities, without a warning. Forbidden are:

- any sexual content with somebody under 18, drawn or made by a computer too;
- attempts to win a child's trust for sexual purposes;
- sharing or asking for such content, or for links to it;
- pictures that expose, mock or endanger a child.

## No violence or threats

Vantiro is no place to plan, announce or celebrate violence. Don't:

- threaten somebody, openly or between the lines;
- call for attacks or give instructions for them;
- support violent or terrorist groups;
- post cruel pictures to shock or to please. Reporting about violence is allowed, with a warning.

## Suicide and self-harm

Talking about your own struggle is allowed, and so is asking for help. Encouraging somebody to hurt themselves, or
explaining how, is not. If somebody is in danger now, call the emergency number of your country first. Then report the
message to us.

## Sexual content

Adults may talk about sexuality in private. In places that everybody can open, leave out nudity and sexual acts.
Nowhere allowed are:

- intimate pictures of a person who did not agree to share them, real or made by a computer;
- threats to publish such pictures;
- sexual services for money;
- content that shows force or abuse.

## Respect privacy

What somebody told you in private is theirs. Don't share without permission:

- addresses, phone numbers, documents or bank details;
- private chats, calls or pictures;
- where somebody is at the moment;
- recordings of a call or room that people did not agree to;
- health details, or anything else a person would want to keep to themselves.

## Be who you say you are

- Use any name you like, but don't pretend to be another person, a company or an authority.
- Don't pass yourself off as our staff. We never ask for your password or a code.
- Mark pictures and voices of real people that were made by a computer, if others could take them for real.
- Say that you are a bot, if you are one.

## No scams

Don't take people's money, accounts or trust by deceiving them. That covers:

- false offers, prizes, jobs and loans;
- promises of quick profit, and schemes that live on new members;
- pretended love or need, to get money;
- asking for passwords, codes or card numbers;
- selling what you don't have or don't mean to send.

## Illegal and dangerous goods

- No drugs, and no medicine that needs a prescription.
- No weapons, ammunition or explosives.
- No stolen or forged goods, papers or money.
- No people, organs, or animals that are protected.
- No accounts, stolen data, or tools for breaking into devices.

## No spam

People should hear from those they want to hear from. Don't:

- send the same message to many people who don't know you;
- add people to groups against their will;
- buy or sell followers, likes or reviews;
- flood a chat so that nobody else can talk;
- lead people to a page by a false promise.

## Other people's work

Share texts, pictures, music and films only if they are yours, if you have permission, or if the law allows it. If
somebody uses your work without permission, report it and tell us what it is.

## Keep the service safe

Don't spread harmful software, break into accounts, get around a ban, or gather data about people. If you find a weak
point, tell us at {contact} and give us time to mend it before you speak about it.

## If you run a group, channel or stream

You set its tone. Write down its rules, choose admins whom you trust, and remove what breaks the rules here. If you let
it stand again and again, we may close the group and suspend your account.

## Reports, and what follows

Long-press a message, or open the menu of a profile or group, and choose to report it. The person does not learn who
reported them. People look at reports, and what can follow is told in the
[Account Suspension and Termination Policy](/enforcement). Please don't send reports that you know are false.
`;
