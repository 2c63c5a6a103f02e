export { LiveRoute as default } from '@/components/calls/dock/handOff';
