import { readPages } from '@/lib/backend/pages';
import { changed, made, type Refusal, unwrap } from '@/lib/backend/result';
import { supabase } from '@/lib/backend/supabase';
import { appLink } from '@/lib/navigation/links';
import { randomBytes, uuid } from '@/platform/random';

// Ways into groups and channels for people whom nobody adds: each has one main link, and as many further ones as its
// admins make.

const ALPHABET = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789';
const TOKEN_LENGTH = 24;

// ---------------------------------------------------------------------------------------------- the main link

/** Random letters and digits, each as likely as the others. */
function makeToken(): string {
  let token = '';
  while (token.length < TOKEN_LENGTH) {
    for (const byte of randomBytes(TOKEN_LENGTH)) {
      // Bytes above the last whole round would favour the beginning of the alphabet.
      if (byte < 256 - (256 % ALPHABET.length)) token += ALPHABET[byte % ALPHABET.length];
    }
  }
  return token.slice(0, TOKEN_LENGTH);
}

const setToken = (conversationId: string, token: string | null) =>
  changed(
    supabase
      .from('conversations')
      .update({ invite_token: token, invite_token_created_at: token && new Date().toISOString() })
      .eq('id', conversationId)
      .select('id'),
  );

/** A new link takes the place of the old one, which stops working. */
export async function generateInviteToken(
  conversationId: string,
): Promise<{ token: string | null; error: Refusal | null }> {
  const token = makeToken();
  const { error } = await setToken(conversationId, token);
  return error ? { token: null, error } : { token, error: null };
}

export const revokeInviteToken = (conversationId: string) => setToken(conversationId, null);

export const inviteUrlForToken = (token: string): string => appLink(`/join/${token}`);

/** What goes out when somebody shares a link. */
export const inviteText = (name: string, token: string): string =>
  `Join "${name}" on Vantiro: ${inviteUrlForToken(token)}`;

/** The token in a link or in any text around one; a token alone counts too. */
export function parseInviteToken(text: string): string | null {
  const trimmed = text.trim();
  return (
    /(?:join|invite)\/([A-Za-z0-9]{8,40})/.exec(trimmed)?.[1] ??
    (/^[A-Za-z0-9]{8,40}$/.test(trimmed) ? trimmed : null)
  );
}

// ---------------------------------------------------------------------------------------------- joining

export type InvitePreview = {
  /** "ok", "expired", "revoked"; any other word for a link that let in as many as it may. */
  status?: string;
  id: string;
  type: string;
  name: string | null;
  avatar_url: string | null;
  /** `null` for a channel that keeps it to itself. */
  member_count: number | null;
  description?: string | null;
  requires_approval?: boolean;
  is_member?: boolean;
  request_pending?: boolean;
};

/** Where a link leads; `null` when it leads nowhere. */
export async function previewInvite(
  token: string,
): Promise<{ preview: InvitePreview | null; error: Refusal | null }> {
  const { data, error } = await supabase.rpc('preview_invite', { p_token: token });
  const found = data as InvitePreview | null;
  return { preview: found?.id && found.status !== 'invalid' ? found : null, error };
}

interface JoinResult {
  conversationId: string | null;
  /** "requested" when an admin has to agree. */
  status: string | null;
  error: Refusal | null;
}

export async function joinByToken(token: string): Promise<JoinResult> {
  const { data, error } = await supabase.rpc('join_by_invite', { p_token: token });
  if (error) return { conversationId: null, status: null, error };
  const joined = data as { conversation_id: string; status: string };
  return { conversationId: joined.conversation_id, status: joined.status, error: null };
}

// ---------------------------------------------------------------------------------------------- further links

export const INVITE_LINK_NAME_MAX = 32;

export interface InviteLinkInput {
  /** For the admins. */
  name: string | null;
  expires_at: string | null;
  /** How many people it may let in. */
  usage_limit: number | null;
  /** Whoever uses the link asks, and an admin decides. */
  requires_approval: boolean;
}

export interface InviteLinkRow extends InviteLinkInput {
  id: string;
  conversation_id: string;
  created_by: string | null;
  token: string;
  uses: number;
  revoked_at: string | null;
  created_at: string;
  /** People who came through it and wait for a decision. */
  pending?: number;
}

/** Why a link doesn't work; `null` for one that does. */
export function inviteLinkState(
  link: InviteLinkRow,
  now = Date.now(),
): 'revoked' | 'expired' | 'used_up' | null {
  if (link.revoked_at) return 'revoked';
  if (link.expires_at && Date.parse(link.expires_at) < now) return 'expired';
  return link.usage_limit !== null && link.uses >= link.usage_limit ? 'used_up' : null;
}

/** The newest first. */
export async function listInviteLinks(conversationId: string): Promise<InviteLinkRow[]> {
  const links = await unwrap(
    supabase
      .from('conv_invite_links')
      .select('*')
      .eq('conversation_id', conversationId)
      .order('created_at', { ascending: false }),
  );
  if (!links.some((link) => link.requires_approval)) return links;
  const waiting = await unwrap(
    readPages((from, to) =>
      supabase
        .from('join_requests')
        .select('invite_link_id')
        .match({ conversation_id: conversationId, status: 'pending' })
        .order('id')
        .range(from, to),
    ),
  );
  return links.map((link) => ({
    ...link,
    pending: waiting.filter((request) => request.invite_link_id === link.id).length,
  }));
}

const cleaned = (input: InviteLinkInput): InviteLinkInput => ({
  name: input.name?.trim().slice(0, INVITE_LINK_NAME_MAX) || null,
  expires_at: input.expires_at,
  usage_limit: input.requires_approval ? null : input.usage_limit,
  requires_approval: input.requires_approval,
});

/** The backend makes its token. */
export const createInviteLink = (conversationId: string, me: string, input: InviteLinkInput, id = uuid()) =>
  made(
    supabase
      .from('conv_invite_links')
      .insert({ id, conversation_id: conversationId, created_by: me, ...cleaned(input) }),
  );

const REFUSED = 'This link can no longer be changed, or you are no longer an admin.';

const changeLink = (id: string, change: Partial<InviteLinkInput> & { revoked_at?: string }) =>
  changed(supabase.from('conv_invite_links').update(change).eq('id', id).select('id'), REFUSED);

export const updateInviteLink = (id: string, input: InviteLinkInput) => changeLink(id, cleaned(input));

/** For good: a revoked link never works again. */
export const revokeInviteLink = (id: string) => changeLink(id, { revoked_at: new Date().toISOString() });

export const deleteInviteLink = (id: string) =>
  changed(supabase.from('conv_invite_links').delete().eq('id', id).select('id'), REFUSED);
