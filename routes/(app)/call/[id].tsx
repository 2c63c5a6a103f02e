export { CallRoute as default } from '@/components/calls/dock/handOff';
