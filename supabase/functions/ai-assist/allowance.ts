import { adminClient } from '../_shared/clients.ts';
import { Refusal, setting } from '../_shared/serve.ts';

// The provider is paid by the operator, and anybody can make an account.

const REQUESTS_A_DAY = 300;
/** A long request counts as several. */
const CHARACTERS_A_REQUEST = 8000;

function dailyLimit() {
  const chosen = setting('AI_DAILY_LIMIT');
  return /^\d{1,9}$/.test(chosen) ? Number(chosen) : REQUESTS_A_DAY;
}

/** Counts a request of this length against the person's day, or refuses it. Comes before every word to the model. */
export async function spendAllowance(userId: string, characters: number) {
  const { data: fits, error } = await adminClient().rpc('spend_ai_allowance', {
    p_user: userId,
    p_cost: Math.max(1, Math.ceil(characters / CHARACTERS_A_REQUEST)),
    p_limit: dailyLimit(),
  });
  if (error) throw error;
  if (!fits) throw new Refusal('You have used today’s AI allowance. It starts again tomorrow.', 429);
}
