/**
 * Holds the disclaimer as one Markdown string, which is parsed with the other legal texts. In this
 * template literal a backtick would end the text, and a dollar sign before a brace would start an
 * expression; `{contact}` has no dollar sign and stays as written until parsing. The summary at
 * the top must agree with the sections below. The limits belong together with the section on what
 * they never take away. The cap follows payments: somebody who paid 30 in the twelve months before
 * the damage is owed at most 30, apart from those exceptions.
 */
export default `
> **In short.** We do our best to keep Vantiro working and safe, but we cannot promise that nothing goes wrong. For some
things you and other people are responsible. Rights that the law gives you are not touched.

This document tells what Halvet ("we", "us") answers for and what not. It belongs to the [Terms of Service](/terms).

## Vantiro as it is

We offer Vantiro as it is and as it is available. Beyond what these documents say, we make no promise that it fits a
certain purpose or that it is free of faults.

## No promise of constant service

Vantiro can be slow or out of reach, and a message can arrive late or not at all. Reasons can be:

- work on our servers;
- a fault in the app, in our service or at a company we depend on;
- your connection, or that of the other person;
- events that nobody can control, such as a power cut or a storm.

## Not for emergencies

Vantiro cannot call the police, an ambulance or the fire service. Keep a phone at hand that can.

Do not rely on Vantiro where a late or lost message could cost a life or do great damage. That holds for reminders,
shared locations and care lists too.

## What other people say and do

People on Vantiro speak for themselves. We do not check what they write, show or promise before it appears, and it is
not our opinion. Report what breaks the rules.

## No professional advice

Nothing on Vantiro replaces somebody who knows your case:

- wellness, mood and sleep tools are no medical help;
- recipes and shopping lists do not know your allergies;
- posts about money are no financial advice;
- documents and templates are no legal advice.

## Answers of the assistant

The assistant and other functions that use a language model can make things up and sound sure of it. The same holds for
translations and summaries. Check an answer before you act on it, and never leave an important decision to it.

## Meeting people

We do not check who people are or what they did before. If you meet somebody from Vantiro, choose a public place, tell a
friend, and leave if it feels wrong. A verified mark tells that an account is genuine, not that a person can be trusted.

## Deals between people

We are not part of what people sell, lend, swap or give to each other. We do not answer for:

- whether goods exist, are safe, or are as described;
- whether somebody pays or delivers;
- taxes and permits for what is sold;
- what happens when you meet to hand something over.

## Coins and payments

Coins have no value outside Vantiro. Payments run through other companies, and a payment can be delayed or refused for
reasons that we do not know. If a booking on our side was wrong, we correct it.

## Your device and your costs

You need a device and a connection that work with Vantiro. You carry:

- what your network provider charges for data, calls and text messages;
- the care for your device and its lock;
- the risk of using an old version of the app after we offered a newer one.

## Lost data

We cannot promise that everything can be restored after a fault. Export what you cannot afford to lose. What you delete for good, and messages that disappear, cannot be brought back.

## Links and other services

We do not run the pages that links lead to, or the bots and services that other people connect to Vantiro. What happens
there is between you and them.

## What we are not liable for

As far as the law allows, we are not liable for:

- lost profit, business, reputation or chances;
- lost data that an export would have saved;
- what other people do, on Vantiro or outside it;
- harm that arises because somebody used your account with your password;
- damage that neither of us could foresee when you agreed to the terms.

## The most we owe

Where we are liable, we owe at most what you paid us in the twelve months before the damage arose.

If you use Vantiro without paying, and the law lets us set a limit, we make good what went wrong by mending the service
or by giving you the function again.

## What these limits never take away

- Liability for death, injury or harm to health that we caused by our fault.
- Liability for what we do on purpose or with gross negligence, and for fraud.
- Your rights as a consumer that an agreement cannot change.
- Your rights over your data.

## Questions and changes

How this document can change is told in the [Terms of Service](/terms). If you have a question about it, write to
{contact}.
`;
