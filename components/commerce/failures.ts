import { toast } from '@/components/ui/Toast';
import { showAlert } from '@/lib/feedback/alerts';
import { isInsufficientCoins } from '@/queries/commerce/coins';

export const toastFailure = (message: string) => toast(message, 'error');

export const tellNotEnoughCoins = (text: string) => showAlert('Not enough coins', text);

/** Tells why a payment in coins failed: `lack` ends "You don’t have enough coins …". */
export const coinFailure =
  (lack: string, otherwise: string | ((message: string) => void)) => (message: string) => {
    if (isInsufficientCoins(message)) tellNotEnoughCoins(`You don’t have enough coins ${lack}.`);
    else if (typeof otherwise === 'string') showAlert(otherwise, message);
    else otherwise(message);
  };
