export { VoiceVideoSettings as default } from '@/components/calls/settings/VoiceVideoSettings';
