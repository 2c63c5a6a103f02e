/*
 * Starts a mobile money top-up and answers with what the person needs to approve it. The input is
 * checked first, then the top-up is recorded, and only then is the gateway asked, under the
 * reference from that record. The poll address from its answer is stored with the top-up, while
 * the reference and any instructions go back to the app.
 */
import { adminClient, caller } from '../_shared/clients.ts';
import { askPaynow, paynowAccount, paynowHash } from '../_shared/paynow.ts';
import { json, Refusal, serve, setting } from '../_shared/serve.ts';
import { beginTopUp, endTopUp, fieldsOf, functionAddress, readTopUp } from '../_shared/topUps.ts';

const METHODS = ['ecocash', 'innbucks', 'onemoney'];

/** The gateway wants an address for its receipt; while an integration is tested, the merchant's own. */
async function receiptAddress(userId: string): Promise<string> {
  const email =
    setting('PAYNOW_AUTH_EMAIL') || (await adminClient().auth.admin.getUserById(userId)).data.user?.email;
  if (!email) throw new Refusal('Add an e-mail address to your account first.');
  return email;
}

function instructionsIn(answer: URLSearchParams): string | undefined {
  const code = answer.get('authorizationcode');
  // An InnBucks code needs a sentence around it, otherwise the gateway's own instructions are
  // passed on. Undefined rather than null drops the field from the JSON.
  if (!code) return answer.get('instructions') ?? undefined;
  const until = answer.get('authorizationexpires');
  return `Approve the payment in InnBucks with the code ${code}${until ? ` (valid until ${until})` : ''}.`;
}

/** Has the caller's phone asked to approve a top-up by mobile money. */
export default serve(async (request) => {
  const { id } = await caller(request);
  const account = paynowAccount();
  const fields = await fieldsOf(request);
  const topUp = readTopUp(fields);
  const method = String(fields.method);
  // `+000 (11) 222-333` becomes `00011222333`. A missing field turns into the word `undefined`,
  // which fails the digit test below.
  const phone = String(fields.phone).replace(/[\s()+-]/g, '');
  if (!METHODS.includes(method)) throw new Refusal('This payment method isn’t supported.');
  if (!/^\d{9,15}$/.test(phone)) throw new Refusal('That phone number doesn’t look right.');
  if (topUp.currency !== account.currency) throw new Refusal(`Mobile money takes ${account.currency} only.`);

  // Comes before `beginTopUp`, so that an account without an address leaves no unfinished top-up
  // behind.
  const authemail = await receiptAddress(id);
  const reference = await beginTopUp('paynow', id, topUp);
  // The gateway takes the amount in whole units with two decimals: 1250 cents are sent as `12.50`.
  const message = new URLSearchParams({
    resulturl: functionAddress('paynow-result'),
    returnurl: topUp.returnUrl,
    reference,
    amount: (topUp.cents / 100).toFixed(2),
    id: account.id,
    additionalinfo: 'Wallet top-up',
    authemail,
    phone,
    method,
    status: 'Message',
  });
  // Has to come last: a field that is added or changed afterwards would not be covered by the
  // hash.
  message.set('hash', paynowHash(message, account.key));
  const answer = await askPaynow(`${account.url}/interface/remotetransaction`, message).catch(
    async (error) => {
      // Should the request have got through all the same, `paynow-result` hears of the money and credits it.
      await endTopUp(reference, 'error');
      // Thrown on after the top-up is marked, so the request still fails and no poll address is
      // stored.
      throw error;
    },
  );
  await adminClient()
    .from('top_ups')
    .update({ poll_url: answer.get('pollurl') })
    .eq('reference', reference)
    .throwOnError();
  return json({
    reference,
    redirectUrl: answer.get('browserurl') ?? undefined,
    instructions: instructionsIn(answer),
  });
});
