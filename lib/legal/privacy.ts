/**
 * Holds the privacy policy as source text for parseLegal, and is the one document here that uses
 * "### " headings. Those get neither number nor id, so only "## " sections can be linked to by
 * anchor: the tenth becomes "10. How we keep it safe" with the id "how-we-keep-it-safe". A lead
 * such as "**Devices.**" turns into a bold span followed by a plain one. {contact} and {site} are
 * replaced before links are read, so their values can be links themselves; a name without a value
 * keeps its braces and fails the character test. The arrows in the settings paths are the only
 * character beyond ASCII which that test allows.
 */
export default `
> **In short.** We store what you send so that it reaches people and is there on your next device. We do not sell your
data and do not read your chats to choose ads. You decide who sees what, and you can take your data with you or delete
it.

This policy tells what Halvet ("we", "us"), the maker of Vantiro, does with data about you. It belongs to the
[Terms of Service](/terms).

It covers the Vantiro app on phones and in browsers. Other people, groups and bots that receive something from you
decide by themselves what they do with it.

## What we collect

Most of what we hold is what you put into Vantiro yourself.

### What you give us

- **Your account.** E-mail address, password (stored so that we cannot read it), date of birth and username.
- **Your profile.** Name, photo, bio and whatever else you choose to add, such as your city or your interests.
- **Phone number.** If you add one, so that people who have it can find you.
- **Messages.** What you write and send in chats, groups and channels, with its time, its earlier wordings if you edit
  it, and your reactions.
- **Photos, videos, voice notes and files.** As you send them. Photos are made smaller first, unless you ask for the
  original.
- **Places.** Those that you send or save, and your live location while you share it. If you switch on people nearby,
  also where you are to about a kilometre, for a day.
- **What you keep in the tools.** Drafts, reminders, documents, files, your journal, your talks with the assistant and
  the like; the busy times of a calendar that you connect; and, only after you agree, mood, sleep and other health notes.
- **Settings.** Your choices and your time zone, so that they hold on every device.
- **Reports and letters.** What you tell us when you report something or write to us.

### What is recorded as you use Vantiro

- **Devices.** Name, system and app version of each device that is signed in, and when it was last active.
- **Sign-ins.** A list of app starts with time and device, which you can read in Settings.
- **Last seen.** When you last used the app, shown to the people you allow.
- **What you look at.** Up to where you have read a chat, which stories you saw and which ads reached you. Also what you
  search for, unless you switch that off. Visits to a profile are counted.
- **Push token.** An address at your phone's push service, through which notifications reach you.
- **Calls.** Who called whom, when and for how long. We do not record what is said.
- **Coins and payments.** What you bought, gave and received. Card and bank details stay with the payment company.
- **Your consent.** Which version of these documents you agreed to, and when.

### What comes from others

Other people can send us data about you: a message that names you, a photo that shows you, a group they add you to, or
a report. If somebody tries to sign up below the age of 18, we keep the e-mail address and date of birth of that
attempt for 90 days.

## What stays on your phone

Some things never leave your device, or are there only as a copy:

- the app lock with your fingerprint, face or device code, which your phone checks by itself;
- your contacts: if you ask Vantiro to look for people you know, their numbers are compared with our members, and we
  keep only who was found;
- sounds, and which tips you have seen;
- copies of recent chats, so that they open at once and without a connection;
- messages that wait for a connection;
- backup files that you make, until you share or delete them.

## What we use it for

We use data to run Vantiro and for nothing else:

- to deliver messages and calls, and to show your chats on all your devices;
- to sign you in, and to show you where your account is in use;
- to show you to others the way you chose, and to suggest people, groups and events by your interests and contacts;
- to send the notifications that you switched on;
- to answer reports and stop spam, fraud and abuse;
- to book coins and payments, and to count how many people an ad has reached;
- to find faults and keep the service quick.

## Who sees it

We share data only in the cases below. We do not sell it.

### Other people on Vantiro

- **The people in a chat** see what you send there, and members who join later may see it too.
- **Anyone on Vantiro** can see your username and the parts of your profile that you left open to everyone.
- **Your privacy settings** decide who sees your photo, bio, phone number, last seen and stories.
- **Public groups and channels** can be found, joined and then read by everybody on Vantiro.
- **Admins** see the member list, requests to join and a log of what other admins did.
- **Bots** answer commands and post for the person who made them, who reads a group only as one of its members.
- **People who receive something** can keep it, copy it and pass it on.

### Companies that work for us

They get only what their task needs, and may use it for nothing else:

- **Hosting.** The database and the files lie on rented servers.
- **Push services.** They carry notifications to your phone, with the preview text unless you hide it.
- **Call servers.** They pass on sound and picture of rooms and streams, and of calls that don't connect directly.
  In a direct call the other side's device can learn your network address; Settings → Calls → Peer-to-peer decides
  who may connect that way.
- **Language models.** They get the text that the assistant, a translation, a summary or a suggested reply needs. That
  can be a message of yours, when somebody in your chat uses one of these. Replies are suggested until you switch that
  off in Settings → AI Assistant.
- **Payment companies.** They handle your payment and tell us whether it worked.
- **E-mail and text messages.** Other companies deliver our sign-in codes and letters.
- **Link previews.** Our server opens the page of a link for you, so that the page does not see your device.

## When the law asks

We hand data to an authority only when the law obliges us to, and only what the request covers. We look at each request
and refuse those that have no basis. Where we may, we tell you first. If somebody's life is in danger, we can act at
once.

## What allows us to

In countries that ask for a legal basis, ours are these:

- **Our agreement with you**, for everything the service cannot do without.
- **Your consent**, for what you switch on yourself, such as contacts, location or the wellness tools. You can take it
  back at any time.
- **A legitimate interest**, in keeping Vantiro safe and working.
- **The law**, where it tells us to keep or to hand over something.

## How long we keep it

We keep data while your account exists, with these exceptions:

- **Disappearing messages** are deleted from our servers after the time set for the chat.
- **View-once photos and videos** can be opened once by each person they were sent to.
- **Messages you delete for everyone** are removed from our servers and from the app of the others.
- **Drafts** are removed after the time you chose, 30 days unless you change it.
- **Your account.** When you delete it, your profile, chats and everything you sent are deleted for good.
- **What stays after it.** The record of a top-up, for as long as the law asks; reports that others made about you;
  and what is in other people's hands, such as a message of yours that they forwarded.

## Your choices in the app

You don't need to write to us for most things:

- **Privacy.** Choose who sees what and who may write to you, call you or add you to groups.
- **Blocking.** A person you block can no longer reach you.
- **Notifications.** Hide names and text on the lock screen, or switch notifications off.
- **Your data.** Export it, or ask for a copy, a correction or its deletion.
- **Your account.** Delete it, with everything in it.

## Your rights

Depending on where you live, you can ask what we hold about you, have it corrected or deleted, get a copy that other
services can read, limit what we do with it, or object.

Use Settings, or write to {contact} from the address of your account. We answer within one month. If a request is hard
to fulfil we tell you so, and why.

You can also complain to the data protection authority of your country.

## How we keep it safe

Data travels encrypted between your device and our servers. Each person's device can read only what that person may
see, and our servers check this for every request. Chats are not end-to-end encrypted: they are stored on our servers
so that you find them on every device, and a few of our staff could technically reach them. They may do so only to
handle a report, to mend a fault or when the law obliges us.

No service is perfectly safe. Use a strong password and two-step verification. If data about you is ever exposed, we
tell you without delay. If you find a weak point, please write to {contact}.

## Age

Vantiro is for people of 18 and older. If we learn that an account belongs to somebody younger, we close it and delete
its data. The [Community Guidelines](/guidelines) tell how we protect children from harm.

## Changes and contact

When we change something that matters, the app shows you the new text and asks you to agree.

The current text is always in the app and on {site}. How changes come into force is told in the
[Terms of Service](/terms).

Halvet answers for the data described here. Write to {contact} with any question.
`;
