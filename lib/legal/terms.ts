/**
 * Holds the terms of service as source text for parseLegal, and ties the documents together by
 * linking to the other four by slug. Renaming a slug in the index therefore means changing the
 * links here, which legal.test.ts looks up and counts. Lines may wrap freely, even inside a link's
 * label, because line breaks become single spaces before links are read. A wrapped list item
 * continues with an indent; a line starting with "- " would begin a new item. Editing the text
 * does not ask people to agree again: that hangs on the version in index.ts, which has to be
 * raised there.
 */
export default `
> **In short.** You must be 18 or older. What you write and share stays yours. Follow the rules, treat people
well, and keep your account safe. You can leave at any time and take your data with you.

These terms are the agreement between you and Halvet ("we", "us"), the maker of Vantiro, for using the Vantiro
app and everything in it. By creating an account or tapping "I agree" you accept them.

Four more documents belong to this agreement:

- [Privacy Policy](/privacy): what we collect, why, and who sees it.
- [Community Guidelines](/guidelines): what is and isn't allowed.
- [Account Suspension and Termination Policy](/enforcement): what happens when somebody breaks the rules.
- [Disclaimer and Limitation of Liability](/disclaimer): the limits of our responsibility.

## What these terms cover

They cover the app on your phone and in a browser, and the service behind it that stores and delivers what you
send. Where a part of Vantiro has rules of its own, such as a paid tier of a creator, you see them there before you
agree to anything.

## Who can use Vantiro

- You are 18 or older. We ask for your date of birth when you sign up and refuse accounts below that age.
- You can enter into a binding agreement where you live.
- We have not banned you from Vantiro before.
- The law that applies to you does not forbid you to use the service.
- If you use Vantiro for an organisation, you may agree to these terms for it.

## Your account

- **True details.** Give an e-mail address that you can read. We use it to sign you in and to reach you.
- **Your password.** Choose one that you use nowhere else, and tell it to nobody. We never ask for it in a chat.
- **Extra protection.** You can switch on a second step at sign-in, an app lock on your phone and a PIN for single chats.
- **Your devices.** Settings shows every device that is signed in. Sign out those that you don't know.
- **Your responsibility.** What is done with your account counts as done by you, unless it was taken over
  without your fault.
- **If something is wrong.** Change your password and write to {contact}.
- **One person.** An account belongs to one person. Don't sell it, rent it out or give it away.

## What Vantiro offers

Vantiro is a messaging app with more tools around the chats. Which of them you find depends on your version of the
app, and some need a phone:

- **Chats.** Messages between two people, in groups and in channels, and a private place for notes to yourself.
- **Media.** Photos, videos, voice notes, files, places and contacts in your chats.
- **Stories and profiles.** What you choose to show of yourself, and to whom.
- **Calls and rooms.** Voice and video, between two people or many, and live streams.
- **Communities.** Groups that belong together, with shared decisions.
- **Tools.** Tasks, documents, events and other helpers that work with your chats.
- **Assistant.** Answers and drafts made by a computer, when you ask for them.
- **Buying and giving.** A marketplace, creator pages, coins and a wallet.

## Your content stays yours

You keep all rights to what you write, record, upload and share. You promise us that:

- it is yours, or you have permission to share it;
- people who can be recognised in it agree, where the law asks for that;
- it does not break the law or our rules;
- you are ready to answer for it.

## The permission you give us

To run Vantiro we must store your content, copy it, change its size or format, and deliver it to the people you
share it with. You give us the permission for exactly that, worldwide and free of charge. It ends when you delete
the content or your account, except for copies that others received from you and for what the law tells us to keep.

## Rules of use

The [Community Guidelines](/guidelines) say how we treat each other on Vantiro. Beyond them, you may not:

- use Vantiro for anything that is against the law;
- pretend to be somebody else, or to speak for us;
- collect data about other people, by hand or by program;
- send bulk messages, or messages that people did not ask for;
- run programs that act as a person; bots have their own accounts and say that they are bots;
- look for ways around limits, bans, prices or privacy settings;
- test the service for weak points without our written permission;
- spread software that does harm;
- disturb the service or put a load on it that is far beyond normal use.

## Groups, channels and communities

- **Owners decide.** The owner of a group or channel sets its rules and chooses its admins.
- **Admins may act.** They can remove messages and members, and limit who writes.
- **Our rules come first.** No group can allow what the Community Guidelines forbid.
- **New members.** Depending on the settings of a group, they may read what was written before they joined.
- **Public groups and channels.** Everybody on Vantiro can find them, join them and read them.
- **When the owner leaves.** The group goes on with its admins. Choose one before you go.

## Calls, rooms and live streams

- **Recording.** Don't record people without their consent, even where the app cannot prevent it.
- **Your network address.** In a direct call the other side's device may see it. How calls connect, and the setting
  that hides it, is told in the [Privacy Policy](/privacy).
- **Live means live.** You are responsible for what your stream or room shows.
- **Audience.** A stream or an open room can be joined by people whom you don't know.
- **Quality.** It depends on your connection and on that of the others.

## Coins, wallet and purchases

- **Coins.** They are for use inside Vantiro: tips, gifts, paid posts, tiers and boosts. We give them out; they
  cannot be bought.
- **No money.** Coins are not a currency or a deposit, earn no interest, and cannot be paid out or exchanged
  outside the app.
- **Prices.** You see the price before you confirm. What you confirm is booked at once.
- **Refunds.** Purchases are final, except where the law gives you a right to withdraw or we made a mistake.
- **Wallet.** Payment companies handle top-ups. Their terms apply to the payment itself. So far the money in a
  wallet cannot be spent in the app or paid out there.
- **Wrong bookings.** We may correct them, and take back coins that were gained by fraud or by a fault.
- **Your taxes.** If you earn with Vantiro, you declare and pay them yourself.

## Buying from and selling to others

- **Your deal.** A sale on the marketplace is an agreement between buyer and seller. We are not part of it.
- **Honest offers.** Describe what you sell as it is, with its faults.
- **Allowed goods.** Only what may be sold where buyer and seller live.
- **Meeting.** Choose a public place, and look at the goods before you pay.
- **Disputes.** Talk to each other first. You can report a person to us from their profile.
- **Our part.** What we answer for, and what we don't, is told in the
  [Disclaimer and Limitation of Liability](/disclaimer).

## Creator pages and tips

Creators decide what their tiers cost and hold. A tier runs until its time is over and then ends or renews, as shown
when you take it. Tips are gifts: they buy nothing, and the creator does not have to give them back.

## Assistant and bots

- **Made by a computer.** Answers of the assistant can be wrong, incomplete or out of date. Check what matters.
- **What it is sent.** When you ask for help, the text that the answer needs goes to the company that runs the
  language model. The [Privacy Policy](/privacy) says more.
- **Your use.** You are responsible for what you do with an answer.
- **Bots.** They are made by other people, who decide what they answer and post.
- **Your own bots.** If you make one, keep its token secret and follow the same rules as a person.

## Links and other services

Messages can hold links to places that we don't run. We are not responsible for them; the
[Disclaimer and Limitation of Liability](/disclaimer) says so in detail. Look at an address before you open it, and
never enter your Vantiro password there.

## Your privacy

The [Privacy Policy](/privacy) tells what we collect, how long we keep it and which choices you have. It is written
to be read, and it belongs to this agreement.

## Reports, suspension and bans

If you see something that breaks the rules, report it from the message, the profile or the group. We may remove
content and limit, suspend or ban accounts, as the
[Account Suspension and Termination Policy](/enforcement) describes. You will find there:

- what leads to which step;
- what you can still do while your account is suspended;
- how you ask us to look again, in the part on appeals of the [same policy](/enforcement).

## Leaving Vantiro

- **When you like.** You can delete your account at any time in Settings.
- **What goes.** Your profile, your chats and what you sent are deleted for good. This cannot be undone. What we
  have to keep is listed in the [Privacy Policy](/privacy).
- **Before you go.** Export your data, and use up your coins: they end with the account. So does your wallet, so
  write to us first if there is money in it.
- **If you can't sign in.** Write to {contact} from the address of your account.

## Changes to Vantiro

We add, change and remove parts of the app. If we end a part that you paid for, you get back what you paid for the
time that is left. If we ever close Vantiro, we tell you early enough to save your data.

## Changes to these terms

When a change matters, the app shows you the new documents and asks you to agree before you go on. If you don't, you
can sign out or delete your account. The documents in force are always in the app and on {site}.

## What we answer for

We run Vantiro with care, but we cannot promise that it is always there and free of faults. The
[Disclaimer and Limitation of Liability](/disclaimer) tells what we answer for. It takes nothing away that the law
gives you and that an agreement cannot change.

## Law and disputes

If you are not happy with something, write to {contact} first; most things can be settled that way. A decision about
your account is looked at again as the [Account Suspension and Termination Policy](/enforcement) describes. If that
does not help, the law of the country where Halvet has its seat applies. Rights that protect you as a consumer where
you live stay in force, and you may use the courts there.

## The rest

If one of these terms turns out not to be valid, the others stay. If we don't insist on a term once, we may do so
later. You cannot pass this agreement on to somebody else; we may pass it on together with Vantiro, with the same
duties towards you. Questions are welcome at {contact}.
`;
