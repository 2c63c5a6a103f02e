import { readPages } from '@/lib/backend/pages';
import { changed, madeRow, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import type { UserBrief } from '@/queries/people/people';

export interface OrgRow {
  id: string;
  owner_id: string;
  name: string;
  description: string | null;
  logo_url: string | null;
}

export type OrgRole = 'owner' | 'admin' | 'member';

interface Membership {
  role: OrgRole;
  status: 'invited' | 'active';
  invited_by: string | null;
}

export interface OrgMemberRow extends Membership {
  user_id: string;
  user: UserBrief | null;
}

export interface MyOrgItem extends OrgRow, Membership {
  /** Active members; 0 while I am only invited. */
  memberCount: number;
}

export interface OrgActivityRow {
  id: string;
  actor_id: string | null;
  action: string;
  /** As a rule the id of the person acted upon. */
  target: string | null;
  metadata: { role?: string } | null;
  created_at: string;
}

export interface OrgFields {
  name: string;
  description: string;
}

const ORG_COLUMNS = 'id, owner_id, name, description, logo_url';
const ROLE_ORDER: Record<OrgRole, number> = { owner: 0, admin: 1, member: 2 };

/** Those I belong or am invited to, by name. */
export async function listMyOrgs(): Promise<MyOrgItem[]> {
  const items = await unwrap(
    supabase
      .from('my_organizations')
      .select(`${ORG_COLUMNS}, role, status, invited_by, memberCount:member_count`)
      .overrideTypes<MyOrgItem[], { merge: false }>(),
  );
  return items.sort((a, b) => a.name.localeCompare(b.name));
}

export const getOrg = (id: string): Promise<OrgRow | null> =>
  unwrap(supabase.from('organizations').select(ORG_COLUMNS).eq('id', id).maybeSingle<OrgRow>());

/** The name in letters, digits and hyphens, with six characters by chance that make it the only one. */
export function slugify(name: string): string {
  const plain = name
    .toLowerCase()
    .normalize('NFKD')
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, 40);
  return `${plain || 'org'}-${Math.random().toString(36).slice(2, 8).padEnd(6, '0')}`;
}

const cleaned = ({ name, description }: OrgFields) => ({
  name: name.trim(),
  description: description.trim() || null,
});

export async function createOrg(me: string, fields: OrgFields, id?: string) {
  const row = { id, owner_id: me, slug: slugify(fields.name), ...cleaned(fields) };
  return unwrap(madeRow(id, supabase.from('organizations').insert(row).select('id').single()));
}

export const updateOrg = (id: string, fields: OrgFields) =>
  changed(supabase.from('organizations').update(cleaned(fields)).eq('id', id).select('id'));

export const deleteOrg = (id: string) =>
  changed(supabase.from('organizations').delete().eq('id', id).select('id'));

/** Members before the invited, each by role and then by name. Who is only invited gets their own row alone. */
export async function listOrgMembers(orgId: string): Promise<OrgMemberRow[]> {
  const members = await unwrap(
    readPages((from, to) =>
      supabase
        .from('org_members')
        .select(
          'user_id, role, status, invited_by, user:users!org_members_user_id_fkey(id, display_name, username, avatar_url)',
        )
        .eq('org_id', orgId)
        .order('joined_at')
        .order('user_id')
        .range(from, to)
        .overrideTypes<OrgMemberRow[], { merge: false }>(),
    ),
  );
  return members.sort(
    (a, b) =>
      Number(a.status !== 'active') - Number(b.status !== 'active') ||
      ROLE_ORDER[a.role] - ROLE_ORDER[b.role] ||
      (a.user?.display_name ?? '').localeCompare(b.user?.display_name ?? ''),
  );
}

/** Who is invited or a member already stays as they are. */
export const inviteToOrg = async (orgId: string, me: string, userIds: string[], role: OrgRole = 'member') =>
  supabase.from('org_members').upsert(
    userIds.map((id) => ({ org_id: orgId, user_id: id, role, status: 'invited', invited_by: me })),
    { onConflict: 'org_id,user_id', ignoreDuplicates: true },
  );

export const respondToOrgInvite = async (orgId: string, accept: boolean) =>
  supabase.rpc('respond_org_invite', { p_org: orgId, p_accept: accept });

export const setOrgMemberRole = async (orgId: string, userId: string, role: 'admin' | 'member') =>
  supabase.rpc('set_org_member_role', { p_org: orgId, p_user: userId, p_role: role });

/** Removes a member, cancels an invitation, or leaves. */
export const removeOrgMember = (orgId: string, userId: string) =>
  changed(supabase.from('org_members').delete().match({ org_id: orgId, user_id: userId }).select('user_id'));

/** The newest first; nothing for who is neither owner nor admin. */
export const listOrgActivity = (orgId: string, limit = 40): Promise<OrgActivityRow[]> =>
  unwrap(
    supabase
      .from('org_audit_log')
      .select('id, actor_id, action, target, metadata, created_at')
      .eq('org_id', orgId)
      .order('created_at', { ascending: false })
      .limit(limit)
      .overrideTypes<OrgActivityRow[], { merge: false }>(),
  );
