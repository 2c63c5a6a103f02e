export { AuditLogScreen as default } from '@/components/groups/auditLog/AuditLogScreen';
