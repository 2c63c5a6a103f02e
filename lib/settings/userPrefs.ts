// Every setting of a person, by the name of its column. A setting is its name, its kind and its default in
// one line.

export type PrivacyAudience = 'everyone' | 'contacts_only' | 'nobody';

/** The settings of somebody who never changed one. Copy it before building a record from it. */
export const DEFAULT_PRIVACY = {
  // Status line, who sees what, quiet hours.
  /** The line under the name. */
  status_text: '',
  /** Off whenever the audience of the last-seen time is "nobody". */
  show_last_seen: true,
  /** Who sends none sees none either. */
  show_read_receipts: true,
  show_phone_to: 'contacts_only' as PrivacyAudience,
  show_photo_to: 'everyone' as PrivacyAudience,
  delete_inactive_after_months: null as number | null,
  /** Neither sender nor content, here and in pushes. */
  hide_notification_preview: false,
  /** Minutes after local midnight. A window that starts later than it ends runs across midnight; without both ends there is none. */
  dnd_start_minute: null as number | null,
  /** The first minute that may ring again. */
  dnd_end_minute: null as number | null,
  /** Separated by commas, as typed. */
  muted_keywords: '',
  who_can_message: 'everyone' as PrivacyAudience,
  /** Written by `snoozeNotifications` alone, never with the other settings. */
  snooze_until: null as string | null,
  hide_forward_count: false,
  hide_link_previews: false,
  compact_inbox: false,
  story_audience: 'everyone' as 'everyone' | 'close_friends',

  // More privacy and notifications; how chats look and behave.
  show_bio_to: 'everyone' as PrivacyAudience,
  who_can_call_me: 'everyone' as PrivacyAudience,
  who_can_add_to_groups: 'everyone' as PrivacyAudience,
  hide_online_status: false,
  /** Wins over `send_typing_indicator`. */
  hide_typing_indicator: false,
  block_screenshots: false,
  /** Only people with the number or a shared chat see the profile. */
  require_contact_match: false,
  /** Members who are no contacts see neither name nor photo. */
  anonymous_in_groups: false,
  hide_from_search: false,
  mask_phone_in_calls: false,
  notify_mentions_only: false,
  notify_replies_only: false,
  /** Mentions still come through at weekends. */
  notify_weekdays_only: false,
  notify_in_app_sound: true,
  notify_in_app_vibration: true,
  critical_alerts_enabled: false,
  push_priority: 'default' as 'default' | 'high' | 'critical',
  /** For groups without a level of their own. */
  group_default_notify: 'all' as 'all' | 'mentions' | 'muted',
  /** For channels without a level of their own. */
  channel_default_notify: 'all' as 'all' | 'highlights' | 'muted',
  /** Direct messages from people who are no contacts stay quiet. */
  silence_unknown_senders: false,
  text_size: 'medium' as 'small' | 'medium' | 'large' | 'xl',
  bubble_style: 'rounded' as 'rounded' | 'square' | 'balloon',
  chat_density: 'comfortable' as 'comfortable' | 'cozy' | 'compact',
  /** Off: one line instead of a card with a picture. */
  show_link_previews_inline: true,
  show_member_avatars_inline: true,
  show_timestamps_always: false,
  /** Members above which sending asks first; 0 never asks. */
  confirm_send_large_group_threshold: 0,
  swipe_left_action: 'reply' as 'reply' | 'forward' | 'star' | 'delete' | 'none',
  swipe_right_action: 'star' as 'reply' | 'forward' | 'star' | 'delete' | 'none',
  /** With the variation selector that makes the heart red. */
  double_tap_emoji: '❤️',
  /** Empty: the chat uses its own row. */
  quick_reactions: ['❤️', '😂', '😮', '😢', '🙏', '🔥'] as string[],
  /** Older drafts go after the start. */
  drafts_retention_days: 30,
  format_markdown: true,
  send_button_empty_action: 'voice' as 'voice' | 'camera' | 'hidden',
  enter_to_send_on_web: true,
  auto_download_wifi: true,
  auto_download_cellular: false,
  media_quality: 'auto' as 'auto' | 'data_saver' | 'high',
  archive_on_swipe: false,
  show_unread_count_badge: true,

  // How notices read, reading and typing marks, composer, storage, being found, what others may send.
  notify_only_priority_senders: false,
  notify_silent_on_dnd: true,
  notify_show_sender_name: true,
  notify_show_avatar: true,
  notify_show_message_text: true,
  /** One notice a chat that only counts. */
  notify_bundle_count_only: false,
  notify_smart_summary: false,
  /** Words that always notify. */
  notify_priority_keywords: [] as string[],
  notify_inline_reply: true,
  notify_group_summary: false,
  notify_first_message_only: false,
  notify_during_call: false,
  /** Words that count as a mention. */
  notify_mention_keywords: [] as string[],
  notify_ringtone_volume: 70,
  notify_led_color: null as string | null,
  mark_read_on_scroll: true,
  mark_read_on_focus: true,
  mark_read_on_reply: true,
  mark_read_on_react: true,
  /** 0 tells at once. */
  read_receipt_delay_seconds: 0,
  send_typing_indicator: true,
  show_others_typing: true,
  show_others_read_receipts: true,
  show_others_online: true,
  show_others_last_seen: true,
  play_send_sound: true,
  haptic_on_send: true,
  haptic_on_failed_send: true,
  ringtone_id: 'default',
  message_tone_id: 'default',
  composer_attach_default: 'gallery',
  composer_show_emoji_picker: true,
  composer_show_gif_picker: true,
  composer_show_voice_button: true,
  composer_show_attach_button: true,
  composer_show_stickers_tab: true,
  composer_show_location: true,
  composer_show_polls: true,
  composer_show_mention_hints: true,
  composer_send_voice_on_hold: true,
  /** 0 keeps media. */
  auto_clear_media_days: 0,
  /** Photos above this size shrink before they go up; 0 never. `keep_originals` wins. */
  compress_above_mb: 0,
  /** For media and chats kept on this phone; 0 is no limit. */
  cache_limit_mb: 0,
  wifi_only_backups: true,
  keep_originals: false,
  auto_save_to_gallery: false,
  save_voice_notes_to_files: false,
  delete_after_view_default: false,
  /** Signing out also forgets the settings of this phone. */
  clear_cache_on_logout: false,
  /** No downloads by themselves, smaller uploads. */
  low_data_mode: false,
  /** By the exact address only. */
  discoverable_by_email: true,
  discoverable_by_phone: true,
  allow_friend_suggestions: true,
  show_in_people_you_may_know: true,
  mutual_contacts_visible: true,
  allow_event_invites_from: 'everyone' as PrivacyAudience,
  allow_payment_requests_from: 'contacts_only' as PrivacyAudience,
  allow_gift_messages: true,
  allow_polls_in_dms: true,
  /** Off: a preview loads when it is tapped. */
  allow_external_link_unfurls: true,

  // Calls, tips, currencies, account.
  call_screen_blur: false,
  /** Needs `voice_clarity_boost`, like the automatic gain. */
  call_noise_suppression: true,
  call_echo_cancellation: true,
  call_auto_gain: true,
  call_ringtone_choice: 'default',
  /** Off: a second caller hears that the line is busy. */
  call_waiting_enabled: true,
  call_record_consent_required: true,
  /** 0 is no limit. */
  call_max_duration_minutes: 0,
  call_quality: 'auto' as 'auto' | 'sd' | 'hd' | 'fhd',
  call_data_saver: false,
  call_show_quality_stats: false,
  call_camera_default: 'front' as 'front' | 'back',
  /** Who may be connected directly, which shows them this phone's address. "contacts" here, not "contacts_only". */
  call_p2p: 'contacts' as 'everyone' | 'contacts' | 'nobody',
  call_speaker_default: false,
  call_low_light_enhance: false,
  call_portrait_mode: false,
  /** Off: own visits are not counted. */
  profile_views_visible: true,
  payment_currency: 'USD',
  allow_tips: true,
  monthly_message_limit: 0,
  account_status: 'active',
  /** Follows the phone. */
  timezone: null as string | null,
  preferred_currency: 'USD',

  // Location, availability, workspace, theme.
  /** Anything but "nobody" offers locations in a chat. */
  location_share_default: 'nobody',
  location_share_max_minutes: 60,
  /** Shares a rough area and shows who is in it. */
  allow_nearby: false,
  calendar_sync_enabled: false,
  work_hours_start: null as string | null,
  work_hours_end: null as string | null,
  work_days: [1, 2, 3, 4, 5] as number[],
  holiday_calendar: null as string | null,
  availability_status: 'available' as
    | 'available'
    | 'busy'
    | 'away'
    | 'dnd'
    | 'invisible'
    | 'in_meeting'
    | 'offline',
  availability_emoji: null as string | null,
  availability_message: null as string | null,
  availability_expires_at: null as string | null,
  auto_status_based_on_calendar: false,
  auto_status_in_call: true,
  /** 0 never shows "away" by itself. */
  auto_status_after_inactive_minutes: 0,
  show_availability_to: 'everyone' as PrivacyAudience,
  storage_quota_mb: 1024,
  storage_used_mb: 0,
  default_file_visibility: 'private',
  wiki_default_role: 'editor',
  /** Scheduled messages and workflows run. */
  allow_automation: true,
  workflow_quota: 10,
  /** The theme pack applied last. */
  active_theme_id: null as string | null,
  /** "#RRGGBB", or the product's own accent. */
  accent_color_pref: null as string | null,
  dark_mode_pref: 'system' as 'system' | 'light' | 'dark',
  font_pack_id: null as string | null,
  background_pack_id: null as string | null,
  daily_activity_goal_minutes: 0,

  // Explore, assistant, voice and video, security, accessibility, language, reactions, backups.
  search_history_enabled: true,
  show_trending: true,
  discover_region: null as string | null,
  show_for_you_feed: true,
  /** Picks also follow what was joined before. */
  personalize_with_history: true,
  /** Out of trending, suggestions and searches by strangers. */
  exclude_from_indexing: false,
  /** Off switches off every use of the assistant. */
  ai_features_enabled: true,
  ai_smart_replies: true,
  ai_auto_summarize_threads: false,
  ai_tone_preset: 'casual' as 'casual' | 'formal' | 'friendly' | 'professional' | 'playful',
  /** Without one, `app_language` is used. */
  ai_translate_preference: null as string | null,
  ai_monthly_token_quota: 0,
  /** Cleans the microphone in calls and rooms. */
  voice_clarity_boost: true,
  voice_playback_speed: 1,
  voice_show_waveform: true,
  voice_background_filter_strength: 50,
  voice_auto_transcribe: false,
  voice_allow_clone: false,
  video_default_virtual_bg: null as string | null,
  video_default_filter: null as string | null,
  video_show_captions: false,
  video_caption_language: null as string | null,
  e2e_enabled: false,
  sealed_sender_enabled: false,
  forward_secrecy_enabled: true,
  verify_safety_numbers: true,
  warn_on_key_change: true,
  a11y_high_contrast: false,
  a11y_reduce_motion: false,
  a11y_reduce_transparency: false,
  /** Ten points more around small controls. */
  a11y_larger_touch_targets: false,
  a11y_voice_control: false,
  a11y_always_show_captions: false,
  a11y_caption_size: 'medium',
  a11y_speak_incoming: false,
  a11y_color_palette: 'default' as 'default' | 'deuteranopia' | 'protanopia' | 'tritanopia' | 'monochrome',
  a11y_screen_reader_hints: true,
  /** The language messages are translated into; the app itself speaks English. */
  app_language: 'en',
  date_format: 'auto' as 'auto' | 'mdy' | 'dmy' | 'ymd',
  time_format: 'auto' as 'auto' | '12h' | '24h',
  /** Monday 1, Saturday 6, Sunday 7. */
  first_day_of_week: 1 as 1 | 6 | 7,
  number_format: 'auto',
  spelling_locale: null as string | null,
  measurement_system: 'auto' as 'auto' | 'metric' | 'imperial',
  prefer_rtl_layout: false,
  /** Needs `ai_features_enabled`. */
  translate_incoming: false,
  emoji_skin_tone: 'default' as 'default' | 'light' | 'medium_light' | 'medium' | 'medium_dark' | 'dark',
  custom_reactions_enabled: true,
  animated_reactions: true,
  reaction_sound_effects: false,
  super_reactions_enabled: true,
  reaction_count_visible: true,
  backups_enabled: false,
  /** Written by the backup itself, like the size. */
  last_backup_at: null as string | null,
  last_backup_size_bytes: null as number | null,
  /** No automatic backups meanwhile. */
  sync_paused: false,
  sync_throttle_kbps: 0,
  active_org_id: null as string | null,
  org_invite_email: null as string | null,
};

export type UserPrefs = typeof DEFAULT_PRIVACY;
export type PrefKey = keyof UserPrefs;
