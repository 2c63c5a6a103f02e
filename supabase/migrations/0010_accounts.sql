-- Accounts: who somebody is, their settings, devices, second factor and terms.

-- Tables

create table public.users (
  id uuid primary key references auth.users (id) on delete cascade,
  username text unique check (username ~ '^[a-z0-9_.-]{2,30}$'),
  display_name text check (char_length(display_name) <= 200),
  bio public.note_text,
  avatar_url text check (char_length(avatar_url) <= 2000),
  cover_url public.media_address,
  phone public.short_text,
  verified boolean not null default false,
  is_bot boolean not null default false,
  last_seen public.moment,
  last_seen_to public.short_text not null default 'everyone',
  live_status jsonb check (public.json_fits(live_status, 8000)),
  onboarded_at public.moment,
  created_at public.moment not null default clock_timestamp(),
  updated_at public.moment not null default clock_timestamp(),

  -- Profile
  pronouns public.short_text,
  birthday public.calendar_day,
  location_city public.short_text,
  location_country public.short_text,
  website public.note_text,
  social_links jsonb not null default '{}' check (public.json_fits(social_links, 8000)),
  profile_theme_color public.short_text,
  profile_emoji public.short_text,
  business_category public.short_text,
  business_hours jsonb check (public.json_fits(business_hours, 8000)),
  interests text[] not null default '{}' check (public.list_fits(interests, 200)),
  languages_spoken text[] not null default '{}' check (public.list_fits(languages_spoken, 200)),
  zodiac_sign public.short_text,
  relationship_status public.short_text,
  occupation public.short_text,
  company public.short_text,
  school public.short_text,
  badges text[] not null default '{}' check (public.list_fits(badges, 200)),
  profile_views_count public.quantity not null default 0,
  show_story_gallery boolean not null default true,

  -- What the owner set, whoever may see it. The columns of the same name without "own_" hold
  -- the copy for everyone, so that a name and picture can be embedded anywhere without a check.
  own_avatar_url public.media_address,
  own_bio public.note_text,
  own_birthday public.calendar_day,
  own_last_seen public.moment,
  own_availability_status public.short_text,
  own_availability_emoji public.short_text,
  own_availability_message public.note_text,

  auto_signout_inactive_days public.quantity,
  ai_communication_style public.short_text,
  in_call_until public.moment,

  -- Settings, base group
  status_text public.note_text not null default '',
  show_last_seen boolean not null default true,
  show_read_receipts boolean not null default true,
  show_phone_to public.short_text not null default 'contacts_only',
  show_photo_to public.short_text not null default 'everyone',
  delete_inactive_after_months public.quantity,
  hide_notification_preview boolean not null default false,
  dnd_start_minute public.quantity,
  dnd_end_minute public.quantity,
  muted_keywords public.note_text not null default '',
  who_can_message public.short_text not null default 'everyone',
  snooze_until public.moment,
  hide_forward_count boolean not null default false,
  hide_link_previews boolean not null default false,
  compact_inbox boolean not null default false,
  story_audience public.short_text not null default 'everyone',

  -- Settings, group A: further privacy, notification and chat-display settings
  show_bio_to public.short_text not null default 'everyone',
  who_can_call_me public.short_text not null default 'everyone',
  who_can_add_to_groups public.short_text not null default 'everyone',
  hide_online_status boolean not null default false,
  hide_typing_indicator boolean not null default false,
  block_screenshots boolean not null default false,
  require_contact_match boolean not null default false,
  anonymous_in_groups boolean not null default false,
  hide_from_search boolean not null default false,
  mask_phone_in_calls boolean not null default false,
  notify_mentions_only boolean not null default false,
  notify_replies_only boolean not null default false,
  notify_weekdays_only boolean not null default false,
  notify_in_app_sound boolean not null default true,
  notify_in_app_vibration boolean not null default true,
  critical_alerts_enabled boolean not null default false,
  push_priority public.short_text not null default 'default',
  group_default_notify public.short_text not null default 'all',
  channel_default_notify public.short_text not null default 'all',
  silence_unknown_senders boolean not null default false,
  text_size public.short_text not null default 'medium',
  bubble_style public.short_text not null default 'rounded',
  chat_density public.short_text not null default 'comfortable',
  show_link_previews_inline boolean not null default true,
  show_member_avatars_inline boolean not null default true,
  show_timestamps_always boolean not null default false,
  confirm_send_large_group_threshold public.quantity not null default 0,
  swipe_left_action public.short_text not null default 'reply',
  swipe_right_action public.short_text not null default 'star',
  double_tap_emoji public.short_text not null default '❤️',
  quick_reactions text[] not null default '{❤️,😂,😮,😢,🙏,🔥}' check (public.list_fits(quick_reactions, 200)),
  drafts_retention_days public.quantity not null default 30,
  format_markdown boolean not null default true,
  send_button_empty_action public.short_text not null default 'voice',
  enter_to_send_on_web boolean not null default true,
  auto_download_wifi boolean not null default true,
  auto_download_cellular boolean not null default false,
  media_quality public.short_text not null default 'auto',
  archive_on_swipe boolean not null default false,
  show_unread_count_badge boolean not null default true,

  -- Settings, group B: notification presentation, reading and typing, composer, storage and backups,
  --   findability, what others may send
  notify_only_priority_senders boolean not null default false,
  notify_silent_on_dnd boolean not null default true,
  notify_show_sender_name boolean not null default true,
  notify_show_avatar boolean not null default true,
  notify_show_message_text boolean not null default true,
  notify_bundle_count_only boolean not null default false,
  notify_smart_summary boolean not null default false,
  notify_priority_keywords text[] not null default '{}' check (public.list_fits(notify_priority_keywords, 200)),
  notify_inline_reply boolean not null default true,
  notify_group_summary boolean not null default false,
  notify_first_message_only boolean not null default false,
  notify_during_call boolean not null default false,
  notify_mention_keywords text[] not null default '{}' check (public.list_fits(notify_mention_keywords, 200)),
  notify_ringtone_volume public.quantity not null default 70,
  notify_led_color public.short_text,
  mark_read_on_scroll boolean not null default true,
  mark_read_on_focus boolean not null default true,
  mark_read_on_reply boolean not null default true,
  mark_read_on_react boolean not null default true,
  read_receipt_delay_seconds public.quantity not null default 0,
  send_typing_indicator boolean not null default true,
  show_others_typing boolean not null default true,
  show_others_read_receipts boolean not null default true,
  show_others_online boolean not null default true,
  show_others_last_seen boolean not null default true,
  play_send_sound boolean not null default true,
  haptic_on_send boolean not null default true,
  haptic_on_failed_send boolean not null default true,
  ringtone_id public.short_text not null default 'default',
  message_tone_id public.short_text not null default 'default',
  composer_attach_default public.short_text not null default 'gallery',
  composer_show_emoji_picker boolean not null default true,
  composer_show_gif_picker boolean not null default true,
  composer_show_voice_button boolean not null default true,
  composer_show_attach_button boolean not null default true,
  composer_show_stickers_tab boolean not null default true,
  composer_show_location boolean not null default true,
  composer_show_polls boolean not null default true,
  composer_show_mention_hints boolean not null default true,
  composer_send_voice_on_hold boolean not null default true,
  auto_clear_media_days public.quantity not null default 0,
  compress_above_mb public.quantity not null default 0,
  cache_limit_mb public.quantity not null default 0,
  wifi_only_backups boolean not null default true,
  keep_originals boolean not null default false,
  auto_save_to_gallery boolean not null default false,
  save_voice_notes_to_files boolean not null default false,
  delete_after_view_default boolean not null default false,
  clear_cache_on_logout boolean not null default false,
  low_data_mode boolean not null default false,
  discoverable_by_email boolean not null default true,
  discoverable_by_phone boolean not null default true,
  allow_friend_suggestions boolean not null default true,
  show_in_people_you_may_know boolean not null default true,
  mutual_contacts_visible boolean not null default true,
  allow_event_invites_from public.short_text not null default 'everyone',
  allow_payment_requests_from public.short_text not null default 'contacts_only',
  allow_gift_messages boolean not null default true,
  allow_polls_in_dms boolean not null default true,
  allow_external_link_unfurls boolean not null default true,

  -- Settings, group C: calls, tips, currencies and account
  call_screen_blur boolean not null default false,
  call_noise_suppression boolean not null default true,
  call_echo_cancellation boolean not null default true,
  call_auto_gain boolean not null default true,
  call_ringtone_choice public.short_text not null default 'default',
  call_waiting_enabled boolean not null default true,
  call_record_consent_required boolean not null default true,
  call_max_duration_minutes public.quantity not null default 0,
  call_quality public.short_text not null default 'auto',
  call_data_saver boolean not null default false,
  call_show_quality_stats boolean not null default false,
  call_camera_default public.short_text not null default 'front',
  call_p2p public.short_text not null default 'contacts',
  call_speaker_default boolean not null default false,
  call_low_light_enhance boolean not null default false,
  call_portrait_mode boolean not null default false,
  profile_views_visible boolean not null default true,
  payment_currency public.short_text not null default 'USD',
  allow_tips boolean not null default true,
  monthly_message_limit public.quantity not null default 0,
  account_status public.short_text not null default 'active',
  timezone public.short_text,
  preferred_currency public.short_text not null default 'USD',

  -- Settings, group D: location, calendar and availability, workspace, theme
  location_share_default public.short_text not null default 'nobody',
  location_share_max_minutes public.quantity not null default 60,
  allow_nearby boolean not null default false,
  calendar_sync_enabled boolean not null default false,
  work_hours_start public.short_text,
  work_hours_end public.short_text,
  work_days integer[] not null default '{1,2,3,4,5}' check (public.list_fits(work_days, 200)),
  holiday_calendar public.short_text,
  availability_status public.short_text not null default 'available',
  availability_emoji public.short_text,
  availability_message public.note_text,
  availability_expires_at public.moment,
  auto_status_based_on_calendar boolean not null default false,
  auto_status_in_call boolean not null default true,
  auto_status_after_inactive_minutes public.quantity not null default 0,
  show_availability_to public.short_text not null default 'everyone',
  storage_quota_mb public.quantity not null default 1024,
  storage_used_mb public.quantity not null default 0,
  default_file_visibility public.short_text not null default 'private',
  wiki_default_role public.short_text not null default 'editor',
  allow_automation boolean not null default true,
  workflow_quota public.quantity not null default 10,
  active_theme_id public.short_text,
  accent_color_pref public.short_text,
  dark_mode_pref public.short_text not null default 'system',
  font_pack_id public.short_text,
  background_pack_id public.short_text,
  daily_activity_goal_minutes public.quantity not null default 0,

  -- Settings, group E: explore, assistant, voice and video, security, accessibility, language and formats,
  --   reactions, backups and sync, organisations
  search_history_enabled boolean not null default true,
  show_trending boolean not null default true,
  discover_region public.short_text,
  show_for_you_feed boolean not null default true,
  personalize_with_history boolean not null default true,
  exclude_from_indexing boolean not null default false,
  ai_features_enabled boolean not null default true,
  ai_smart_replies boolean not null default true,
  ai_auto_summarize_threads boolean not null default false,
  ai_tone_preset public.short_text not null default 'casual',
  ai_translate_preference public.short_text,
  ai_monthly_token_quota public.quantity not null default 0,
  voice_clarity_boost boolean not null default true,
  voice_playback_speed double precision not null default 1 check (voice_playback_speed between 0.25 and 4),
  voice_show_waveform boolean not null default true,
  voice_background_filter_strength public.quantity not null default 50,
  voice_auto_transcribe boolean not null default false,
  voice_allow_clone boolean not null default false,
  video_default_virtual_bg public.short_text,
  video_default_filter public.short_text,
  video_show_captions boolean not null default false,
  video_caption_language public.short_text,
  e2e_enabled boolean not null default false,
  sealed_sender_enabled boolean not null default false,
  forward_secrecy_enabled boolean not null default true,
  verify_safety_numbers boolean not null default true,
  warn_on_key_change boolean not null default true,
  a11y_high_contrast boolean not null default false,
  a11y_reduce_motion boolean not null default false,
  a11y_reduce_transparency boolean not null default false,
  a11y_larger_touch_targets boolean not null default false,
  a11y_voice_control boolean not null default false,
  a11y_always_show_captions boolean not null default false,
  a11y_caption_size public.short_text not null default 'medium',
  a11y_speak_incoming boolean not null default false,
  a11y_color_palette public.short_text not null default 'default',
  a11y_screen_reader_hints boolean not null default true,
  app_language public.short_text not null default 'en',
  date_format public.short_text not null default 'auto',
  time_format public.short_text not null default 'auto',
  first_day_of_week public.quantity not null default 1,
  number_format public.short_text not null default 'auto',
  spelling_locale public.short_text,
  measurement_system public.short_text not null default 'auto',
  prefer_rtl_layout boolean not null default false,
  translate_incoming boolean not null default false,
  emoji_skin_tone public.short_text not null default 'default',
  custom_reactions_enabled boolean not null default true,
  animated_reactions boolean not null default true,
  reaction_sound_effects boolean not null default false,
  super_reactions_enabled boolean not null default true,
  reaction_count_visible boolean not null default true,
  backups_enabled boolean not null default false,
  last_backup_at public.moment,
  last_backup_size_bytes bigint check (last_backup_size_bytes between 0 and 10000000000000),
  sync_paused boolean not null default false,
  sync_throttle_kbps public.quantity not null default 0,
  active_org_id public.short_text,
  org_invite_email public.short_text
);
comment on table public.users is 'A person: profile and settings. Private columns are read through my_user.';

create table public.user_sessions (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users (id) on delete cascade,
  device_id public.short_text not null,
  device_label public.short_text,
  platform public.short_text,
  app_version public.short_text,
  last_active public.moment not null default clock_timestamp(),
  revoked_at timestamptz,
  push_token public.note_text,
  auth_session_id uuid,
  created_at timestamptz not null default clock_timestamp(),
  unique (user_id, device_id)
);
comment on table public.user_sessions is 'An install of the app on which the account is or was signed in.';

create table public.login_log (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users (id) on delete cascade,
  platform public.short_text not null,
  device_label public.short_text,
  app_version public.short_text,
  occurred_at timestamptz not null default clock_timestamp()
);
comment on table public.login_log is 'One start of the app by a signed-in person.';
create index on public.login_log (user_id, occurred_at desc);

create table public.push_tokens (
  user_id uuid not null references public.users (id) on delete cascade,
  token public.note_text not null,
  created_at public.moment not null default clock_timestamp(),
  primary key (user_id, token)
);
comment on table public.push_tokens is 'A phone that gets this person''s notifications.';
create index on public.push_tokens (token);

create table public.linked_accounts (
  id uuid primary key default gen_random_uuid(),
  primary_user_id uuid not null references public.users (id) on delete cascade,
  linked_user_id uuid not null references public.users (id) on delete cascade,
  label text check (char_length(label) <= 40),
  is_default boolean not null default false,
  created_at timestamptz not null default clock_timestamp(),
  unique (primary_user_id, linked_user_id)
);
comment on table public.linked_accounts is 'Another profile that a person calls their own.';
create index on public.linked_accounts (linked_user_id);
create unique index on public.linked_accounts (primary_user_id) where is_default;

create table public.mfa_recovery_codes (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references public.users (id) on delete cascade,
  code_hash text not null,
  used_at timestamptz,
  -- Wrong ones that were tried on the whole set, in a row.
  wrong_tries integer not null default 0,
  tried_at timestamptz,
  created_at timestamptz not null default clock_timestamp()
);
comment on table public.mfa_recovery_codes is 'A backup code for two-step sign-in; works once.';
create index on public.mfa_recovery_codes (user_id);

create table public.terms_acceptances (
  user_id uuid not null references public.users (id) on delete cascade,
  version public.short_text not null,
  platform public.short_text,
  build integer,
  accepted_at timestamptz not null default clock_timestamp(),
  primary key (user_id, version)
);
comment on table public.terms_acceptances is 'A version of the legal documents that a person agreed to.';

create table public.age_rejections (
  email text primary key,
  date_of_birth date not null,
  tries integer not null default 1,
  rejected_at timestamptz not null default clock_timestamp()
);
comment on table public.age_rejections is 'An applicant who was refused for being under 18.';
create index on public.age_rejections (rejected_at);

-- Rules

alter table public.users enable row level security;
alter table public.user_sessions enable row level security;
alter table public.login_log enable row level security;
alter table public.push_tokens enable row level security;
alter table public.linked_accounts enable row level security;
alter table public.mfa_recovery_codes enable row level security;
alter table public.terms_acceptances enable row level security;
alter table public.age_rejections enable row level security;

-- What one person may read of another. Everything else in the row is the owner's alone.
grant select (
  id, username, display_name, bio, avatar_url, cover_url, verified, is_bot, created_at, onboarded_at,
  status_text, last_seen, last_seen_to, show_last_seen, live_status,
  availability_status, availability_emoji, availability_message, show_availability_to,
  show_phone_to, show_photo_to, show_bio_to, show_story_gallery, hide_from_search,
  who_can_message, who_can_call_me, who_can_add_to_groups,
  allow_event_invites_from, allow_payment_requests_from,
  allow_gift_messages, allow_polls_in_dms, allow_tips,
  pronouns, birthday, location_city, location_country, website, social_links,
  profile_theme_color, profile_emoji, business_category, business_hours, interests,
  languages_spoken, zodiac_sign, relationship_status, occupation, company, school, badges,
  profile_views_count
) on public.users to authenticated;
-- The whole row may be sent back; a trigger keeps what isn't the owner's to change.
grant update on public.users to authenticated;
create policy "people see each other" on public.users for select to authenticated using (true);
create policy "own row" on public.users for update to authenticated
  using (id = (select auth.uid())) with check (id = (select auth.uid()));

grant select, delete on public.user_sessions to authenticated;
grant insert (user_id, device_id, device_label, platform, app_version, last_active),
  update (user_id, device_id, device_label, platform, app_version, last_active)
  on public.user_sessions to authenticated;
create policy "own devices" on public.user_sessions to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

grant select on public.login_log to authenticated;
grant insert (user_id, platform, device_label, app_version) on public.login_log to authenticated;
create policy "own starts" on public.login_log for select to authenticated
  using (user_id = (select auth.uid()));
create policy "record own start" on public.login_log for insert to authenticated
  with check (user_id = (select auth.uid()));

grant select, insert, update, delete on public.push_tokens to authenticated;
create policy "own phones" on public.push_tokens to authenticated
  using (user_id = (select auth.uid())) with check (user_id = (select auth.uid()));

grant select, delete on public.linked_accounts to authenticated;
grant insert (primary_user_id, linked_user_id, label, is_default), update (label, is_default)
  on public.linked_accounts to authenticated;
create policy "own links" on public.linked_accounts to authenticated
  using (primary_user_id = (select auth.uid()))
  with check (primary_user_id = (select auth.uid()));

grant select (id, user_id, used_at, created_at) on public.mfa_recovery_codes to authenticated;
create policy "own codes" on public.mfa_recovery_codes for select to authenticated
  using (user_id = (select auth.uid()));

-- Functions: the own profile

create view public.my_user with (security_barrier) as
  select own.*
  from public.users u
  cross join lateral jsonb_populate_record(u, jsonb_build_object(
    'avatar_url', u.own_avatar_url,
    'bio', u.own_bio,
    'birthday', u.own_birthday,
    'last_seen', u.own_last_seen,
    'availability_status', u.own_availability_status,
    'availability_emoji', u.own_availability_emoji,
    'availability_message', u.own_availability_message
  )) own
  where u.id = auth.uid();
comment on view public.my_user is 'The caller''s own row with its private values.';
grant select on public.my_user to authenticated;

create function public.my_profile_row() returns public.my_user
language sql stable set search_path = ''
as $$ select * from public.my_user $$;
grant execute on function public.my_profile_row() to authenticated;

create function public.set_my_profile_private(
  p_avatar_url text default null,
  p_bio text default null,
  p_birthday text default null,
  p_clear_birthday boolean default false
) returns void
language plpgsql security definer set search_path = ''
as $$
declare
  born date;
begin
  if btrim(p_birthday) <> '' then
    born := public.read_birthday(p_birthday);
  end if;
  update public.users set
    own_avatar_url = case when p_avatar_url is null then own_avatar_url else nullif(btrim(p_avatar_url), '') end,
    own_bio = case when p_bio is null then own_bio else nullif(btrim(p_bio), '') end,
    own_birthday = case when p_clear_birthday then null else coalesce(born, own_birthday) end
  where id = auth.uid();
end $$;
grant execute on function public.set_my_profile_private(text, text, text, boolean) to authenticated;

create function public.read_birthday(p_text text) returns date
language plpgsql stable set search_path = ''
as $$
declare
  born date;
begin
  if btrim(p_text) ~ '^\d{4}-\d{2}-\d{2}$' then
    begin
      born := btrim(p_text)::date;
    exception when datetime_field_overflow or invalid_datetime_format then
      born := null;
    end;
  end if;
  if born is null or born < '1900-01-01' or born > current_date + 1 then
    raise exception 'Enter a valid date of birth, like 1990-12-31.';
  end if;
  return born;
end $$;

create function public.bump_profile_view(target uuid) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  if target = auth.uid() or public.are_blocked(auth.uid(), target)
    or not (select profile_views_visible from public.users where id = auth.uid())
    or not exists (select from public.users where id = target) then
    return;
  end if;
  if public.use_today(auth.uid(), 'views of ' || target, 1) = 1 then
    update public.users set profile_views_count = profile_views_count + 1 where id = target;
  end if;
end $$;
comment on function public.bump_profile_view(uuid) is 'Counts a visitor once a day.';
grant execute on function public.bump_profile_view(uuid) to authenticated;

create function public.delete_my_account() returns void
language sql security definer set search_path = ''
as $$ delete from auth.users where id = auth.uid() $$;
comment on function public.delete_my_account() is 'For good, with everything that belongs to it.';
grant execute on function public.delete_my_account() to authenticated;

-- Functions: sign-in

create function public.aal() returns text
language sql stable set search_path = ''
as $$ select coalesce(auth.jwt() ->> 'aal', 'aal1') $$;
comment on function public.aal() is 'How the caller signed in: aal1 by password, aal2 with the second factor too.';
grant execute on function public.aal() to authenticated;

create function public.second_factor_owed() returns boolean
language plpgsql stable security definer set search_path = ''
as $$
begin
  return coalesce(auth.jwt() ->> 'aal', 'aal1') = 'aal1' and exists (
    select from auth.mfa_factors where user_id = auth.uid() and status = 'verified'
  );
end $$;
comment on function public.second_factor_owed() is 'The caller has two-step sign-in and has passed only the first step.';
grant execute on function public.second_factor_owed() to authenticated;

create function public.my_auth_session() returns uuid
language sql stable set search_path = ''
as $$ select (auth.jwt() ->> 'session_id')::uuid $$;

create function public.auth_session_ended() returns boolean
language plpgsql stable security definer set search_path = ''
as $$
declare
  session uuid := auth.jwt() ->> 'session_id';
begin
  return session is not null and not exists (select from auth.sessions where id = session);
end $$;
comment on function public.auth_session_ended() is 'The caller''s token outlived its session: signed out from another device.';

-- Functions: backup codes. Only the function mfa-recovery calls these, for the person who asks it.

create function public.make_recovery_codes(p_user uuid) returns text[]
language plpgsql security definer set search_path = ''
as $$
declare
  -- Without I, O, 0 and 1, which people mix up.
  letters constant text := 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789';
  codes text[] := '{}';
  random bytea;
begin
  for number in 1..10 loop
    random := extensions.gen_random_bytes(8);
    codes[number] := (
      select string_agg(substr(letters, get_byte(random, place) % 32 + 1, 1), '' order by place)
      from generate_series(0, 7) place
    );
  end loop;
  delete from public.mfa_recovery_codes where user_id = p_user;
  insert into public.mfa_recovery_codes (user_id, code_hash)
    select p_user, extensions.crypt(code, extensions.gen_salt('bf', 8)) from unnest(codes) code;
  return array(select left(code, 4) || '-' || right(code, 4) from unnest(codes) code);
end $$;
comment on function public.make_recovery_codes(uuid) is 'A new set of backup codes; the one before stops working.';

create function public.spend_recovery_code(p_user uuid, p_code text) returns boolean
language plpgsql security definer set search_path = ''
as $$
declare
  typed text := upper(regexp_replace(coalesce(p_code, ''), '[^[:alnum:]]', '', 'g'));
  pause_begins timestamptz := clock_timestamp() - interval '5 minutes';
begin
  -- Guesses that come at once are counted one after the other.
  perform from public.mfa_recovery_codes where user_id = p_user order by id for update;
  if exists (
    select from public.mfa_recovery_codes where user_id = p_user and wrong_tries >= 10 and tried_at > pause_begins
  ) then
    raise exception 'Too many wrong codes. Try again in five minutes.' using errcode = 'PT429';
  end if;
  update public.mfa_recovery_codes set used_at = clock_timestamp()
    where user_id = p_user and used_at is null and code_hash = extensions.crypt(typed, code_hash);
  if not found then
    update public.mfa_recovery_codes set
      wrong_tries = case when tried_at > pause_begins then wrong_tries else 0 end + 1, tried_at = clock_timestamp()
    where user_id = p_user;
    return false;
  end if;
  delete from auth.mfa_factors where user_id = p_user;
  update auth.sessions set aal = 'aal1', factor_id = null where user_id = p_user;
  return true;
end $$;
comment on function public.spend_recovery_code(uuid, text) is 'Uses a backup code up and turns two-step sign-in off.';

-- Functions: devices

create function public.end_device_sessions(p_ids uuid[]) returns integer
language plpgsql security definer set search_path = ''
as $$
declare
  ended integer;
begin
  delete from public.push_tokens t using public.user_sessions s
    where s.id = any (p_ids) and t.user_id = s.user_id and t.token = s.push_token;
  delete from auth.sessions a using public.user_sessions s
    where s.id = any (p_ids) and a.id = s.auth_session_id and a.user_id = s.user_id
      and a.id is distinct from public.my_auth_session();
  update public.user_sessions set revoked_at = clock_timestamp(), push_token = null
    where id = any (p_ids) and revoked_at is null;
  get diagnostics ended = row_count;
  return ended;
end $$;
comment on function public.end_device_sessions(uuid[]) is 'Signs devices out: marked, without pushes, and their account session ended.';

create function public.end_inactive_sessions() returns integer
language sql security definer set search_path = ''
as $$
  select public.end_device_sessions(array(
    select s.id from public.user_sessions s join public.users u on u.id = s.user_id
    where s.revoked_at is null and u.auto_signout_inactive_days > 0
      and s.last_active < now() - make_interval(days => u.auto_signout_inactive_days)
  ));
$$;
comment on function public.end_inactive_sessions() is 'Run on a schedule: signs out devices unused for longer than their owner allows.';

create function public.check_device_session(
  p_device_id text,
  p_label text default null,
  p_platform text default null,
  p_app_version text default null,
  p_push_token text default null
) returns text
language plpgsql security definer set search_path = ''
as $$
declare
  device public.user_sessions;
  signed_in_at timestamptz;
  allowed_days integer;
begin
  if auth.uid() is null or coalesce(p_device_id, '') = '' then
    raise exception 'Sign in first.' using errcode = 'insufficient_privilege';
  end if;
  select created_at into signed_in_at from auth.sessions where id = public.my_auth_session();
  select auto_signout_inactive_days into allowed_days from public.users where id = auth.uid();
  select * into device from public.user_sessions
    where user_id = auth.uid() and device_id = p_device_id for update;

  if device.revoked_at is null and allowed_days > 0
    and device.last_active < now() - make_interval(days => allowed_days) then
    device.revoked_at := device.last_active + make_interval(days => allowed_days);
  end if;
  -- Only a sign-in made after the revocation brings a device back. A session may also have ended without one: when
  -- two-step sign-in was turned on elsewhere.
  if public.auth_session_ended()
    or (device.revoked_at is not null and (signed_in_at is null or signed_in_at <= device.revoked_at)) then
    perform public.end_device_sessions(array[device.id]);
    return 'revoked';
  end if;

  insert into public.user_sessions as s
    (user_id, device_id, device_label, platform, app_version, push_token, auth_session_id)
  values
    (auth.uid(), p_device_id, p_label, p_platform, p_app_version, p_push_token, public.my_auth_session())
  on conflict (user_id, device_id) do update set
    device_label = excluded.device_label,
    platform = excluded.platform,
    app_version = excluded.app_version,
    push_token = coalesce(excluded.push_token, s.push_token),
    auth_session_id = excluded.auth_session_id,
    last_active = clock_timestamp(),
    revoked_at = null;
  return 'ok';
end $$;
grant execute on function public.check_device_session(text, text, text, text, text) to authenticated;

create function public.revoke_device_session(p_id uuid) returns void
language plpgsql security definer set search_path = ''
as $$
begin
  if not exists (select from public.user_sessions where id = p_id and user_id = auth.uid()) then
    raise exception 'This device is no longer on your list.' using errcode = 'no_data_found';
  end if;
  perform public.end_device_sessions(array[p_id]);
end $$;
grant execute on function public.revoke_device_session(uuid) to authenticated;

create function public.revoke_other_device_sessions(p_device_id text) returns integer
language sql security definer set search_path = ''
as $$
  select public.end_device_sessions(array(
    select id from public.user_sessions
    where user_id = auth.uid() and device_id <> p_device_id and revoked_at is null
  ));
$$;
grant execute on function public.revoke_other_device_sessions(text) to authenticated;

create function public.set_session_ttl(p_days integer) returns integer
language plpgsql security definer set search_path = ''
as $$
begin
  update public.users set auto_signout_inactive_days = nullif(greatest(p_days, 0), 0) where id = auth.uid();
  if coalesce(p_days, 0) <= 0 then
    return 0;
  end if;
  return public.end_device_sessions(array(
    select id from public.user_sessions
    where user_id = auth.uid() and revoked_at is null
      and last_active < now() - make_interval(days => p_days)
      and auth_session_id is distinct from public.my_auth_session()
  ));
end $$;
grant execute on function public.set_session_ttl(integer) to authenticated;

-- Functions: terms and age

create function public.accept_terms(p_version text, p_platform text default null, p_build integer default null)
returns void
language sql security definer set search_path = ''
as $$
  insert into public.terms_acceptances (user_id, version, platform, build)
  values (auth.uid(), p_version, p_platform, p_build)
  on conflict do nothing;
$$;
grant execute on function public.accept_terms(text, text, integer) to authenticated;

create function public.has_accepted_terms(p_version text) returns boolean
language sql stable security definer set search_path = ''
as $$
  select exists (select from public.terms_acceptances where user_id = auth.uid() and version = p_version);
$$;
grant execute on function public.has_accepted_terms(text) to authenticated;

create function public.record_age_rejection(p_email text, p_dob date) returns void
language sql security definer set search_path = ''
as $$
  insert into public.age_rejections as r (email, date_of_birth)
  select left(lower(btrim(p_email)), 320), p_dob
  where btrim(p_email) <> '' and p_dob > current_date - interval '18 years 1 day' and p_dob <= current_date + 1
    -- Anybody can call this without an account. Nothing depends on the record, so a flood is let fall.
    and (select count(*) from public.age_rejections where rejected_at > now() - interval '1 hour') < 100
  on conflict (email) do update set
    date_of_birth = excluded.date_of_birth, tries = r.tries + 1, rejected_at = clock_timestamp()
    where r.tries < 100;
$$;
grant execute on function public.record_age_rejection(text, date) to anon, authenticated;

create function public.forget_age_rejections() returns void
language sql security definer set search_path = ''
as $$ delete from public.age_rejections where rejected_at < now() - interval '90 days' $$;
insert into public.scheduled_jobs (name, every) values ('forget_age_rejections', 'hour');

-- Triggers

create function public.make_user() returns trigger
language plpgsql security definer set search_path = ''
as $$
declare
  meta jsonb := coalesce(new.raw_user_meta_data, '{}');
  wanted text := nullif(lower(btrim(meta ->> 'username')), '');
  born date;
begin
  if wanted !~ '^[a-z0-9_.-]{2,30}$' then
    raise exception 'Use 2-30 letters, numbers, underscores, dots, or hyphens for your username.';
  end if;
  if exists (select from public.users where username = wanted) then
    raise exception 'The username % is already taken.', wanted;
  end if;
  if btrim(meta ->> 'birthday') <> '' then
    born := public.read_birthday(meta ->> 'birthday');
    -- A day of grace: the birthday may already have begun where they live.
    if born > current_date + 1 - interval '18 years' then
      raise exception 'You must be 18 or older.';
    end if;
  end if;
  insert into public.users (id, username, display_name, birthday, phone)
    values (new.id, wanted, nullif(btrim(meta ->> 'display_name'), ''), born, '+' || nullif(ltrim(new.phone, '+'), ''));
  if btrim(meta ->> 'terms_version') <> '' then
    insert into public.terms_acceptances (user_id, version, platform)
      values (new.id, meta ->> 'terms_version', meta ->> 'terms_platform');
  end if;
  return null;
end $$;
create trigger make_user after insert on auth.users
  for each row execute function public.make_user();

-- Backup codes from before could be a thief's, made while they had the account.
create function public.void_recovery_codes() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  delete from public.mfa_recovery_codes where user_id = (to_jsonb(new) ->> tg_argv[0])::uuid;
  return null;
end $$;
create trigger void_recovery_codes after update of encrypted_password, email on auth.users
  for each row when ((new.encrypted_password, new.email) is distinct from (old.encrypted_password, old.email))
  execute function public.void_recovery_codes('id');
create trigger void_recovery_codes after update of status on auth.mfa_factors
  for each row when (new.status <> old.status) execute function public.void_recovery_codes('user_id');

-- So could a link or a code that is still open: sent to an address that the thief had set for a moment, say.
create function public.void_open_links() returns trigger
language plpgsql security definer set search_path = ''
as $$
declare
  account uuid := to_jsonb(new) ->> tg_argv[0];
begin
  delete from auth.one_time_tokens where user_id = account;
  update auth.users set confirmation_token = '', recovery_token = '', email_change_token_new = '',
    email_change_token_current = '', phone_change_token = '', reauthentication_token = ''
  where id = account;
  return null;
end $$;
create trigger void_open_links after update of encrypted_password, email, phone on auth.users for each row
  when ((new.encrypted_password, new.email, new.phone) is distinct from (old.encrypted_password, old.email, old.phone))
  execute function public.void_open_links('id');
create trigger void_open_links after update of status on auth.mfa_factors
  for each row when (new.status <> old.status) execute function public.void_open_links('user_id');

-- The triggers of a users row run in the order of their names.

create function public.guard_user() returns trigger
language plpgsql set search_path = ''
as $$
begin
  if current_user not in ('anon', 'authenticated') then
    return new;
  end if;
  -- The app sends whole records back, so a foreign value is put right instead of refused.
  new.created_at := old.created_at;
  new.verified := old.verified;
  new.is_bot := old.is_bot;
  new.badges := old.badges;
  new.profile_views_count := old.profile_views_count;
  new.live_status := old.live_status;
  new.in_call_until := old.in_call_until;
  new.auto_signout_inactive_days := old.auto_signout_inactive_days;
  new.account_status := old.account_status;
  new.monthly_message_limit := old.monthly_message_limit;
  new.storage_quota_mb := old.storage_quota_mb;
  new.storage_used_mb := old.storage_used_mb;
  new.workflow_quota := old.workflow_quota;
  new.ai_monthly_token_quota := old.ai_monthly_token_quota;
  new.own_avatar_url := old.own_avatar_url;
  new.own_bio := old.own_bio;
  new.own_birthday := old.own_birthday;
  new.own_last_seen := old.own_last_seen;
  new.own_availability_status := old.own_availability_status;
  new.own_availability_emoji := old.own_availability_emoji;
  new.own_availability_message := old.own_availability_message;
  return new;
end $$;
create trigger users_1_guard before update on public.users
  for each row execute function public.guard_user();

-- "update of" tells a value that was written from one that merely stands in the row: a hidden
-- photo reads as null, and an update of something else must not take that null for the owner's wish.
create function public.keep_own_value() returns trigger
language plpgsql set search_path = ''
as $$
declare
  written text := coalesce(tg_argv[0], 'all');
begin
  if written in ('all', 'avatar_url') then new.own_avatar_url := nullif(btrim(new.avatar_url), ''); end if;
  if written in ('all', 'bio') then new.own_bio := nullif(btrim(new.bio), ''); end if;
  if written in ('all', 'birthday') then new.own_birthday := coalesce(new.birthday, new.own_birthday); end if;
  if written in ('all', 'last_seen') then new.own_last_seen := new.last_seen; end if;
  if written in ('all', 'availability_status') then new.own_availability_status := new.availability_status; end if;
  if written in ('all', 'availability_emoji') then new.own_availability_emoji := new.availability_emoji; end if;
  if written in ('all', 'availability_message') then new.own_availability_message := new.availability_message; end if;
  return new;
end $$;
create trigger users_2_own before insert on public.users
  for each row execute function public.keep_own_value();
create trigger users_2_own_avatar_url before update of avatar_url on public.users
  for each row execute function public.keep_own_value('avatar_url');
create trigger users_2_own_bio before update of bio on public.users
  for each row execute function public.keep_own_value('bio');
create trigger users_2_own_birthday before update of birthday on public.users
  for each row execute function public.keep_own_value('birthday');
create trigger users_2_own_last_seen before update of last_seen on public.users
  for each row execute function public.keep_own_value('last_seen');
create trigger users_2_own_availability_status before update of availability_status on public.users
  for each row execute function public.keep_own_value('availability_status');
create trigger users_2_own_availability_emoji before update of availability_emoji on public.users
  for each row execute function public.keep_own_value('availability_emoji');
create trigger users_2_own_availability_message before update of availability_message on public.users
  for each row execute function public.keep_own_value('availability_message');

create function public.publish_user() returns trigger
language plpgsql set search_path = ''
as $$
begin
  -- Everybody who meets this person loads it.
  if octet_length(new::text) > 100000 then
    raise exception 'This is too long.' using errcode = 'check_violation';
  end if;
  new.username := nullif(lower(btrim(new.username)), '');
  new.phone := nullif(btrim(new.phone), '');
  new.birthday := null;
  -- The switch alone was turned on: "nobody" from before must not go on holding.
  if new.show_last_seen and not old.show_last_seen and new.last_seen_to = 'nobody' then
    new.last_seen_to := 'everyone';
  end if;
  if new.timezone is distinct from old.timezone then
    begin
      perform now() at time zone new.timezone;
    exception when invalid_parameter_value then
      new.timezone := null;
    end;
  end if;
  new.avatar_url := case when new.show_photo_to = 'everyone' then new.own_avatar_url end;
  new.bio := case when new.show_bio_to = 'everyone' then new.own_bio end;
  new.last_seen := case
    when new.show_last_seen and new.last_seen_to = 'everyone' then new.own_last_seen end;
  if new.show_availability_to = 'everyone' then
    new.availability_status := new.own_availability_status;
    new.availability_emoji := new.own_availability_emoji;
    new.availability_message := new.own_availability_message;
  else
    new.availability_status := 'available';
    new.availability_emoji := null;
    new.availability_message := null;
  end if;
  return new;
end $$;
comment on function public.publish_user() is 'Fills the copies for everyone from what the owner set and whom they show it to.';
create trigger users_3_publish before insert or update on public.users
  for each row execute function public.publish_user();

-- A phone that changes hands must not get the messages of the person before.
create function public.take_push_token() returns trigger
language plpgsql security definer set search_path = ''
as $$
begin
  delete from public.push_tokens where token = new.token and user_id <> new.user_id;
  return null;
end $$;
create trigger take_push_token after insert on public.push_tokens
  for each row execute function public.take_push_token();

create function public.keep_one_default_link() returns trigger
language plpgsql set search_path = ''
as $$
begin
  update public.linked_accounts set is_default = false
    where primary_user_id = new.primary_user_id and id <> new.id and is_default;
  return new;
end $$;
create trigger keep_one_default_link before insert or update of is_default on public.linked_accounts
  for each row when (new.is_default) execute function public.keep_one_default_link();

-- Files: anyone may open a file whose address they know; people add files to their own folder only.
insert into storage.buckets (id, name, public, file_size_limit, allowed_mime_types)
values ('chat-media', 'chat-media', true, 52428800, array[
  'application/octet-stream', 'image/jpeg', 'image/png', 'image/gif', 'image/webp', 'image/heic',
  'image/heif', 'image/avif', 'image/bmp', 'video/mp4', 'video/quicktime', 'video/webm', 'video/3gpp',
  'video/3gpp2', 'video/x-matroska', 'video/mpeg', 'video/x-m4v', 'video/ogg', 'video/x-msvideo',
  'audio/mpeg', 'audio/mp3', 'audio/mp4', 'audio/m4a', 'audio/x-m4a', 'audio/aac', 'audio/x-aac',
  'audio/ogg', 'audio/opus', 'audio/wav', 'audio/x-wav', 'audio/webm', 'audio/3gpp', 'audio/amr',
  'audio/flac', 'audio/x-flac', 'application/pdf', 'application/msword', 'application/vnd.ms-excel',
  'application/vnd.ms-powerpoint', 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  'application/vnd.openxmlformats-officedocument.presentationml.presentation',
  'application/vnd.oasis.opendocument.text', 'application/vnd.oasis.opendocument.spreadsheet',
  'application/vnd.oasis.opendocument.presentation', 'application/rtf', 'application/zip',
  'application/x-zip-compressed', 'application/vnd.rar', 'application/x-rar-compressed',
  'application/x-7z-compressed', 'application/gzip', 'application/x-tar', 'application/json',
  'application/epub+zip', 'application/vnd.android.package-archive', 'text/plain', 'text/csv',
  'text/markdown', 'text/calendar', 'text/vcard', 'text/x-vcard'
]);
create policy "add to own folder" on storage.objects for insert to authenticated
  with check (bucket_id = 'chat-media' and (storage.foldername(name))[1] = (select auth.uid())::text);
create policy "see own files" on storage.objects for select to authenticated
  using (bucket_id = 'chat-media' and (storage.foldername(name))[1] = (select auth.uid())::text);

-- A device watches its own row, to sign out at once when it is signed out elsewhere.
alter publication supabase_realtime add table public.user_sessions;
