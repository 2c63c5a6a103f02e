/** Called by the router with each link that the system hands to the app. */
export { redirectSystemPath } from '@/services/start/navigation';
