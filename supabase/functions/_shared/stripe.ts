import Stripe from 'stripe';
import { setting } from './serve.ts';
import { notSetUp } from './topUps.ts';

/** The card provider, and the secret of its notices. Without that, money would be taken and never credited. */
export function cardProvider() {
  const key = setting('STRIPE_SECRET_KEY');
  const webhookSecret = setting('STRIPE_WEBHOOK_SECRET');
  if (!key || !webhookSecret) throw notSetUp('Card payments');
  const api = new URL(setting('STRIPE_API_URL') || 'https://api.stripe.com');
  const stripe = new Stripe(key, {
    protocol: api.protocol === 'http:' ? 'http' : 'https',
    host: api.hostname,
    port: api.port || undefined,
    httpClient: Stripe.createFetchHttpClient(),
    // The app waits 25 seconds for us.
    timeout: 10_000,
    maxNetworkRetries: 1,
    telemetry: false,
  });
  return { stripe, webhookSecret };
}
