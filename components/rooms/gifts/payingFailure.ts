import { showAlert } from '@/lib/feedback/alerts';
import { coins } from '@/lib/text/amounts';
import { isInsufficientCoins } from '@/queries/commerce/coins';

/** Tells why something that costs coins didn't happen. */
export const payingFailure = (title: string, price: number) => (message: string, error: unknown) =>
  isInsufficientCoins(error) ? showAlert('Not enough coins', `You need ${coins(price)} for this.`) : showAlert(title, message);
