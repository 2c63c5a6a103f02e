/**
 * Holds the enforcement policy as one Markdown string, with `{contact}` in two places: for
 * requests about data and for appeals. The time for an appeal, 30 days, is stated in the summary
 * and again under "How to appeal", so both must change together; the 14 days are only the usual
 * time for an answer. The text also describes behaviour of the app: a warning that is confirmed, a
 * suspension that ends by itself, and one screen with the reason and the end. A change to that
 * behaviour needs a change here. Suspended people can still read these documents, so the way to
 * appeal must be clear from the text alone.
 */
export default `
> **In short.** Most breaches of the rules lead to a warning first. Serious ones lead to a suspension or a ban at once.
You learn the reason, and you can appeal within 30 days.

This policy tells how Halvet ("we", "us") acts when somebody breaks the [Terms of Service](/terms) or the
[Community Guidelines](/guidelines).

## When we act

We act when content or behaviour on Vantiro breaks the rules, when an account is a danger to others or to the service,
and when the law obliges us to. We do not act because of an opinion that somebody else dislikes.

## How we learn of it

- Somebody reports a message, a profile, a group or a stream.
- The admins of a group ask us for help.
- Somebody writes to us about it.
- An authority or a rights holder writes to us.
- We see it in a place that is open to everybody.

## How we decide

A person looks at what was reported, with as much of what stands around it as is needed. We consider:

- how serious it is, and who could be harmed;
- whether it was meant, or an accident;
- whether it happened before;
- what was said before and after it;
- whether it serves news, art, learning or help;
- what the law says where it happened.

## What we can do

We choose the mildest step that solves the problem:

- **Nothing**, if no rule was broken.
- **Removal** of a message, picture, story, offer or group.
- **A warning** that you see when you next open the app.
- **Refusal** of an ad, or its end while it runs.
- **A ban from one chat**, for a time or for good.
- **Suspension** of the whole account for a set time.
- **A permanent ban** of the account.

## Warnings

A warning names its reason. Read it, and confirm that you have seen it; then you can go on as before. Warnings are not
shown to other people. Several of them, or one about something serious, can lead to a suspension.

## Suspensions

A suspension has an end. The app shows you the reason and the date, and lets you in again by itself when the time is
over.

How long it lasts depends on what happened and on whether it happened before. A first suspension is usually a matter of
days.

## Permanent bans

Some things end an account at once, without a warning:

- sexual content with children, or attempts to approach them;
- serious threats, and support for terror;
- intimate pictures shared against somebody's will;
- fraud on a large scale, or taking over accounts;
- getting around a suspension or ban with another account;
- repeated breaches after a suspension.

## What admins of groups decide

Owners and admins can remove you from their group or limit what you do there. These are their decisions, not ours, and
we don't reverse them. If an admin breaks the rules of Vantiro, report it.

## What a suspension means for you

While your account is suspended or banned, the app shows one screen with the reason and the end.

- You cannot read, write, call or join anything.
- Nothing reaches you, and your streams and rooms end. What others write waits until you are back.
- Notifications are no longer sent to your phone.
- You can still read these documents and sign out.
- You can still appeal, and ask for a copy of your data or its deletion.

## Your data and your money

A suspended account keeps its chats, files and coins. They are there again when the suspension ends. To get a copy of
your data or to delete your account meanwhile, write to {contact} from the address of your account. The
[Privacy Policy](/privacy) tells what you can ask for.

After a permanent ban, coins that were gained by breaking the rules are lost. Write to us about money that is left in
your wallet.

## How to appeal

If you think that we made a mistake, write to {contact} within 30 days, from the e-mail address of your account. Tell us:

- your username;
- which decision you mean;
- why you think it is wrong;
- anything that we could not know.

## What happens with an appeal

Where we can, somebody who did not take the first decision looks at it again. We answer by e-mail, usually within 14
days. If we were wrong, we undo the decision and remove the warning. If the decision stands, we tell you why. You keep
the right to go to a court or to a body for settling disputes.

## Reports to the authorities

We report sexual abuse of children, and threats to somebody's life, to the authorities. In other cases we hand over data
only as the [Privacy Policy](/privacy) describes.

## Changes to this policy

If we change this policy in a way that matters, the app shows you the new text. A decision is judged by the rules that
were in force when it happened. The rules themselves are in the [Community Guidelines](/guidelines) and the
[Terms of Service](/terms).
`;
