export { AuditLogScreen as default } from '@/components/groups/audit/AuditLogScreen';
