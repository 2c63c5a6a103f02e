export type Json =
  | string
  | number
  | boolean
  | null
  | { [key: string]: Json | undefined }
  | Json[]

export type Database = {
  // Allows to automatically instantiate createClient with right options
  // instead of createClient<Database, { PostgrestVersion: 'XX' }>(URL, KEY)
  __InternalSupabase: {
    PostgrestVersion: "13"
  }
  public: {
    Tables: {
      accommodations: {
        Row: {
          address: string | null
          booking_ref: string | null
          check_in: string | null
          check_out: string | null
          id: string
          name: string
          trip_id: string
        }
        Insert: {
          address?: string | null
          booking_ref?: string | null
          check_in?: string | null
          check_out?: string | null
          id?: string
          name: string
          trip_id: string
        }
        Update: {
          address?: string | null
          booking_ref?: string | null
          check_in?: string | null
          check_out?: string | null
          id?: string
          name?: string
          trip_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "accommodations_trip_id_fkey"
            columns: ["trip_id"]
            referencedRelation: "trips"
            referencedColumns: ["id"]
          },
        ]
      }
      activity_beacons: {
        Row: {
          detail: string | null
          kind: string | null
          updated_at: string
          user_id: string
        }
        Insert: {
          detail?: string | null
          kind?: string | null
          updated_at?: string
          user_id: string
        }
        Update: {
          detail?: string | null
          kind?: string | null
          updated_at?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "activity_beacons_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      ad_credit_wallets: {
        Row: {
          reach_balance: number
          user_id: string
        }
        Insert: {
          reach_balance?: number
          user_id: string
        }
        Update: {
          reach_balance?: number
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "ad_credit_wallets_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      ad_settings: {
        Row: {
          id: boolean
          min_reach: number
          require_shop_domain: boolean
          shop_domain: string | null
          shop_signup_url: string | null
          usd_per_1000: number
        }
        Insert: {
          id?: boolean
          min_reach?: number
          require_shop_domain?: boolean
          shop_domain?: string | null
          shop_signup_url?: string | null
          usd_per_1000?: number
        }
        Update: {
          id?: boolean
          min_reach?: number
          require_shop_domain?: boolean
          shop_domain?: string | null
          shop_signup_url?: string | null
          usd_per_1000?: number
        }
        Relationships: []
      }
      ad_viewers: {
        Row: {
          ad_id: string
          user_id: string
        }
        Insert: {
          ad_id: string
          user_id: string
        }
        Update: {
          ad_id?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "ad_viewers_ad_id_fkey"
            columns: ["ad_id"]
            referencedRelation: "ads"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "ad_viewers_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      ads: {
        Row: {
          body: string | null
          clicks: number
          coins_spent: number
          created_at: string
          cta_url: string | null
          duration_days: number | null
          ends_at: string | null
          id: string
          image_url: string | null
          impressions: number
          kind: string
          owner_id: string
          price_text: string | null
          reach_delivered: number
          reach_goal: number | null
          reject_reason: string | null
          starts_at: string | null
          status: string
          title: string
        }
        Insert: {
          body?: string | null
          clicks?: number
          coins_spent?: number
          created_at?: string
          cta_url?: string | null
          duration_days?: number | null
          ends_at?: string | null
          id?: string
          image_url?: string | null
          impressions?: number
          kind: string
          owner_id: string
          price_text?: string | null
          reach_delivered?: number
          reach_goal?: number | null
          reject_reason?: string | null
          starts_at?: string | null
          status?: string
          title: string
        }
        Update: {
          body?: string | null
          clicks?: number
          coins_spent?: number
          created_at?: string
          cta_url?: string | null
          duration_days?: number | null
          ends_at?: string | null
          id?: string
          image_url?: string | null
          impressions?: number
          kind?: string
          owner_id?: string
          price_text?: string | null
          reach_delivered?: number
          reach_goal?: number | null
          reject_reason?: string | null
          starts_at?: string | null
          status?: string
          title?: string
        }
        Relationships: [
          {
            foreignKeyName: "ads_owner_id_fkey"
            columns: ["owner_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      age_rejections: {
        Row: {
          date_of_birth: string
          email: string
          rejected_at: string
          tries: number
        }
        Insert: {
          date_of_birth: string
          email: string
          rejected_at?: string
          tries?: number
        }
        Update: {
          date_of_birth?: string
          email?: string
          rejected_at?: string
          tries?: number
        }
        Relationships: []
      }
      ai_blocked_topics: {
        Row: {
          topic: string
          user_id: string
        }
        Insert: {
          topic: string
          user_id: string
        }
        Update: {
          topic?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "ai_blocked_topics_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      ai_conversations: {
        Row: {
          created_at: string
          id: string
          model: string | null
          pinned: boolean
          system_prompt: string | null
          title: string | null
          updated_at: string
          user_id: string
        }
        Insert: {
          created_at?: string
          id?: string
          model?: string | null
          pinned?: boolean
          system_prompt?: string | null
          title?: string | null
          updated_at?: string
          user_id: string
        }
        Update: {
          created_at?: string
          id?: string
          model?: string | null
          pinned?: boolean
          system_prompt?: string | null
          title?: string | null
          updated_at?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "ai_conversations_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      ai_memory_facts: {
        Row: {
          added_at: string
          category: string | null
          fact: string
          id: string
          user_id: string
        }
        Insert: {
          added_at?: string
          category?: string | null
          fact: string
          id?: string
          user_id: string
        }
        Update: {
          added_at?: string
          category?: string | null
          fact?: string
          id?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "ai_memory_facts_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      ai_messages: {
        Row: {
          content: string
          conversation_id: string
          created_at: string
          id: string
          role: string
          tokens_in: number | null
          tokens_out: number | null
        }
        Insert: {
          content: string
          conversation_id: string
          created_at?: string
          id?: string
          role: string
          tokens_in?: number | null
          tokens_out?: number | null
        }
        Update: {
          content?: string
          conversation_id?: string
          created_at?: string
          id?: string
          role?: string
          tokens_in?: number | null
          tokens_out?: number | null
        }
        Relationships: [
          {
            foreignKeyName: "ai_messages_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "ai_conversations"
            referencedColumns: ["id"]
          },
        ]
      }
      ai_topic_preferences: {
        Row: {
          topic: string
          updated_at: string
          user_id: string
          weight: number
        }
        Insert: {
          topic: string
          updated_at?: string
          user_id: string
          weight?: number
        }
        Update: {
          topic?: string
          updated_at?: string
          user_id?: string
          weight?: number
        }
        Relationships: [
          {
            foreignKeyName: "ai_topic_preferences_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      ai_usage: {
        Row: {
          day: string
          used: number
          user_id: string
        }
        Insert: {
          day: string
          used: number
          user_id: string
        }
        Update: {
          day?: string
          used?: number
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "ai_usage_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      announced_numbers: {
        Row: {
          counted_at: string
          counted_in: number
          digest: string
          user_id: string
        }
        Insert: {
          counted_at?: string
          counted_in?: number
          digest: string
          user_id: string
        }
        Update: {
          counted_at?: string
          counted_in?: number
          digest?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "announced_numbers_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      backup_runs: {
        Row: {
          error: string | null
          finished_at: string | null
          id: string
          restore_point: string | null
          schedule_id: string | null
          size_bytes: number | null
          started_at: string
          status: string
          user_id: string
        }
        Insert: {
          error?: string | null
          finished_at?: string | null
          id?: string
          restore_point?: string | null
          schedule_id?: string | null
          size_bytes?: number | null
          started_at: string
          status: string
          user_id: string
        }
        Update: {
          error?: string | null
          finished_at?: string | null
          id?: string
          restore_point?: string | null
          schedule_id?: string | null
          size_bytes?: number | null
          started_at?: string
          status?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "backup_runs_schedule_id_fkey"
            columns: ["schedule_id"]
            referencedRelation: "backup_schedules"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "backup_runs_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      backup_schedules: {
        Row: {
          created_at: string
          cron: string
          enabled: boolean
          id: string
          last_run_at: string | null
          next_run_at: string | null
          user_id: string
        }
        Insert: {
          created_at?: string
          cron: string
          enabled?: boolean
          id?: string
          last_run_at?: string | null
          next_run_at?: string | null
          user_id: string
        }
        Update: {
          created_at?: string
          cron?: string
          enabled?: boolean
          id?: string
          last_run_at?: string | null
          next_run_at?: string | null
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "backup_schedules_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      blocks: {
        Row: {
          blocked_id: string
          blocker_id: string
          created_at: string
        }
        Insert: {
          blocked_id: string
          blocker_id: string
          created_at?: string
        }
        Update: {
          blocked_id?: string
          blocker_id?: string
          created_at?: string
        }
        Relationships: [
          {
            foreignKeyName: "blocks_blocked_id_fkey"
            columns: ["blocked_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "blocks_blocker_id_fkey"
            columns: ["blocker_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      boost_packages: {
        Row: {
          active: boolean
          coin_price: number
          duration_hours: number
          id: string
          name: string
          position: number
        }
        Insert: {
          active?: boolean
          coin_price: number
          duration_hours: number
          id?: string
          name: string
          position: number
        }
        Update: {
          active?: boolean
          coin_price?: number
          duration_hours?: number
          id?: string
          name?: string
          position?: number
        }
        Relationships: []
      }
      bot_commands: {
        Row: {
          bot_id: string
          command: string
          created_at: string
          description: string | null
          id: string
          reply: string
        }
        Insert: {
          bot_id: string
          command: string
          created_at?: string
          description?: string | null
          id?: string
          reply: string
        }
        Update: {
          bot_id?: string
          command?: string
          created_at?: string
          description?: string | null
          id?: string
          reply?: string
        }
        Relationships: [
          {
            foreignKeyName: "bot_commands_bot_id_fkey"
            columns: ["bot_id"]
            referencedRelation: "bots"
            referencedColumns: ["id"]
          },
        ]
      }
      bot_tokens: {
        Row: {
          bot_id: string
          counted_since: string
          posts: number
          token_hash: string
        }
        Insert: {
          bot_id: string
          counted_since?: string
          posts?: number
          token_hash: string
        }
        Update: {
          bot_id?: string
          counted_since?: string
          posts?: number
          token_hash?: string
        }
        Relationships: [
          {
            foreignKeyName: "bot_tokens_bot_id_fkey"
            columns: ["bot_id"]
            referencedRelation: "bots"
            referencedColumns: ["id"]
          },
        ]
      }
      bots: {
        Row: {
          active: boolean
          avatar_url: string | null
          created_at: string
          description: string | null
          id: string
          name: string
          owner_id: string
          user_id: string
          username: string
          chats_of_bot: {
            conversation_id: string
            name: string
            type: string
          } | null
        }
        Insert: {
          active?: boolean
          avatar_url?: string | null
          created_at?: string
          description?: string | null
          id?: string
          name: string
          owner_id: string
          user_id: string
          username: string
        }
        Update: {
          active?: boolean
          avatar_url?: string | null
          created_at?: string
          description?: string | null
          id?: string
          name?: string
          owner_id?: string
          user_id?: string
          username?: string
        }
        Relationships: [
          {
            foreignKeyName: "bots_owner_id_fkey"
            columns: ["owner_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "bots_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      busy_windows: {
        Row: {
          ends_at: string
          id: string
          source: string | null
          starts_at: string
          user_id: string
        }
        Insert: {
          ends_at: string
          id?: string
          source?: string | null
          starts_at: string
          user_id: string
        }
        Update: {
          ends_at?: string
          id?: string
          source?: string | null
          starts_at?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "busy_windows_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      calendar_reads: {
        Row: {
          counted_since: string
          reads: number
          user_id: string
        }
        Insert: {
          counted_since?: string
          reads?: number
          user_id: string
        }
        Update: {
          counted_since?: string
          reads?: number
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "calendar_reads_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      calendar_subscriptions: {
        Row: {
          event_count: number | null
          ics_url: string
          last_attempt_at: string | null
          last_error: string | null
          last_synced_at: string | null
          user_id: string
        }
        Insert: {
          event_count?: number | null
          ics_url: string
          last_attempt_at?: string | null
          last_error?: string | null
          last_synced_at?: string | null
          user_id: string
        }
        Update: {
          event_count?: number | null
          ics_url?: string
          last_attempt_at?: string | null
          last_error?: string | null
          last_synced_at?: string | null
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "calendar_subscriptions_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      calendar_syncs: {
        Row: {
          user_id: string
        }
        Insert: {
          user_id: string
        }
        Update: {
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "calendar_syncs_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "calendar_subscriptions"
            referencedColumns: ["user_id"]
          },
        ]
      }
      calls: {
        Row: {
          announced: boolean
          answered_at: string | null
          answered_on: string | null
          busy: boolean
          callee_id: string
          caller_id: string
          conversation_id: string
          ended_at: string | null
          id: string
          seen_at: string
          started_at: string
          status: string
          type: string
          still_rings: boolean | null
        }
        Insert: {
          announced?: boolean
          answered_at?: string | null
          answered_on?: string | null
          busy?: boolean
          callee_id: string
          caller_id?: string
          conversation_id: string
          ended_at?: string | null
          id?: string
          seen_at?: string
          started_at?: string
          status?: string
          type: string
        }
        Update: {
          announced?: boolean
          answered_at?: string | null
          answered_on?: string | null
          busy?: boolean
          callee_id?: string
          caller_id?: string
          conversation_id?: string
          ended_at?: string | null
          id?: string
          seen_at?: string
          started_at?: string
          status?: string
          type?: string
        }
        Relationships: [
          {
            foreignKeyName: "calls_callee_id_fkey"
            columns: ["callee_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "calls_caller_id_fkey"
            columns: ["caller_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "calls_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "calls_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
        ]
      }
      campaign_backers: {
        Row: {
          amount: number
          backer_id: string
          campaign_id: string
          created_at: string
          id: string
          is_anonymous: boolean
          message: string | null
        }
        Insert: {
          amount: number
          backer_id: string
          campaign_id: string
          created_at?: string
          id?: string
          is_anonymous?: boolean
          message?: string | null
        }
        Update: {
          amount?: number
          backer_id?: string
          campaign_id?: string
          created_at?: string
          id?: string
          is_anonymous?: boolean
          message?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "campaign_backers_backer_id_fkey"
            columns: ["backer_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "campaign_backers_campaign_id_fkey"
            columns: ["campaign_id"]
            referencedRelation: "campaigns"
            referencedColumns: ["id"]
          },
        ]
      }
      campaign_updates: {
        Row: {
          body_md: string | null
          campaign_id: string
          id: string
          posted_at: string
          title: string
        }
        Insert: {
          body_md?: string | null
          campaign_id: string
          id?: string
          posted_at?: string
          title: string
        }
        Update: {
          body_md?: string | null
          campaign_id?: string
          id?: string
          posted_at?: string
          title?: string
        }
        Relationships: [
          {
            foreignKeyName: "campaign_updates_campaign_id_fkey"
            columns: ["campaign_id"]
            referencedRelation: "campaigns"
            referencedColumns: ["id"]
          },
        ]
      }
      campaigns: {
        Row: {
          backer_count: number
          category: string | null
          cover_url: string | null
          created_at: string
          description: string | null
          ends_at: string | null
          goal_amount: number
          id: string
          is_published: boolean
          organizer_id: string
          raised_amount: number
          title: string
        }
        Insert: {
          backer_count?: number
          category?: string | null
          cover_url?: string | null
          created_at?: string
          description?: string | null
          ends_at?: string | null
          goal_amount: number
          id?: string
          is_published?: boolean
          organizer_id: string
          raised_amount?: number
          title: string
        }
        Update: {
          backer_count?: number
          category?: string | null
          cover_url?: string | null
          created_at?: string
          description?: string | null
          ends_at?: string | null
          goal_amount?: number
          id?: string
          is_published?: boolean
          organizer_id?: string
          raised_amount?: number
          title?: string
        }
        Relationships: [
          {
            foreignKeyName: "campaigns_organizer_id_fkey"
            columns: ["organizer_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      care_schedules: {
        Row: {
          active: boolean
          frequency: string
          id: string
          last_done_at: string | null
          next_due_at: string | null
          owner_id: string
          reminder_minutes_before: number
          rrule: string | null
          subject_member_id: string | null
          task_name: string
        }
        Insert: {
          active?: boolean
          frequency?: string
          id?: string
          last_done_at?: string | null
          next_due_at?: string | null
          owner_id?: string
          reminder_minutes_before?: number
          rrule?: string | null
          subject_member_id?: string | null
          task_name: string
        }
        Update: {
          active?: boolean
          frequency?: string
          id?: string
          last_done_at?: string | null
          next_due_at?: string | null
          owner_id?: string
          reminder_minutes_before?: number
          rrule?: string | null
          subject_member_id?: string | null
          task_name?: string
        }
        Relationships: [
          {
            foreignKeyName: "care_schedules_owner_id_fkey"
            columns: ["owner_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "care_schedules_subject_member_id_fkey"
            columns: ["subject_member_id"]
            referencedRelation: "household_members"
            referencedColumns: ["id"]
          },
        ]
      }
      certificates: {
        Row: {
          course_id: string
          id: string
          issued_at: string
          user_id: string
        }
        Insert: {
          course_id: string
          id?: string
          issued_at?: string
          user_id: string
        }
        Update: {
          course_id?: string
          id?: string
          issued_at?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "certificates_course_id_fkey"
            columns: ["course_id"]
            referencedRelation: "courses"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "certificates_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      chat_folders: {
        Row: {
          color: string | null
          created_at: string
          emoji: string | null
          id: string
          name: string
          position: number
          user_id: string
        }
        Insert: {
          color?: string | null
          created_at?: string
          emoji?: string | null
          id?: string
          name: string
          position?: number
          user_id?: string
        }
        Update: {
          color?: string | null
          created_at?: string
          emoji?: string | null
          id?: string
          name?: string
          position?: number
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "chat_folders_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      chat_label_links: {
        Row: {
          conversation_id: string
          label_id: string
          user_id: string
        }
        Insert: {
          conversation_id: string
          label_id: string
          user_id?: string
        }
        Update: {
          conversation_id?: string
          label_id?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "chat_label_links_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "chat_label_links_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "chat_label_links_label_id_fkey"
            columns: ["label_id"]
            referencedRelation: "user_custom_labels"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "chat_label_links_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      checklist_items: {
        Row: {
          checklist_id: string
          done_at: string | null
          done_by: string | null
          id: string
          position: number
          text: string
        }
        Insert: {
          checklist_id: string
          done_at?: string | null
          done_by?: string | null
          id?: string
          position: number
          text: string
        }
        Update: {
          checklist_id?: string
          done_at?: string | null
          done_by?: string | null
          id?: string
          position?: number
          text?: string
        }
        Relationships: [
          {
            foreignKeyName: "checklist_items_checklist_id_fkey"
            columns: ["checklist_id"]
            referencedRelation: "checklists"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "checklist_items_done_by_fkey"
            columns: ["done_by"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      checklists: {
        Row: {
          conversation_id: string
          creator_id: string
          id: string
          message_id: string
          others_can_add: boolean
          others_can_tick: boolean
          title: string
          updated_at: string
          checklist_view: Json | null
        }
        Insert: {
          conversation_id: string
          creator_id: string
          id?: string
          message_id: string
          others_can_add?: boolean
          others_can_tick?: boolean
          title: string
          updated_at?: string
        }
        Update: {
          conversation_id?: string
          creator_id?: string
          id?: string
          message_id?: string
          others_can_add?: boolean
          others_can_tick?: boolean
          title?: string
          updated_at?: string
        }
        Relationships: [
          {
            foreignKeyName: "checklists_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "checklists_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "checklists_creator_id_fkey"
            columns: ["creator_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "checklists_message_id_fkey"
            columns: ["message_id"]
            referencedRelation: "messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "checklists_message_id_fkey"
            columns: ["message_id"]
            referencedRelation: "shown_messages"
            referencedColumns: ["id"]
          },
        ]
      }
      coin_transactions: {
        Row: {
          created_at: string
          delta: number
          id: string
          kind: string
          note: string | null
          user_id: string
        }
        Insert: {
          created_at?: string
          delta: number
          id?: string
          kind: string
          note?: string | null
          user_id: string
        }
        Update: {
          created_at?: string
          delta?: number
          id?: string
          kind?: string
          note?: string | null
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "coin_transactions_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      coin_wallets: {
        Row: {
          balance: number
          lifetime_earned: number
          lifetime_spent: number
          updated_at: string
          user_id: string
        }
        Insert: {
          balance?: number
          lifetime_earned?: number
          lifetime_spent?: number
          updated_at?: string
          user_id: string
        }
        Update: {
          balance?: number
          lifetime_earned?: number
          lifetime_spent?: number
          updated_at?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "coin_wallets_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      communities: {
        Row: {
          avatar_url: string | null
          banner_url: string | null
          created_at: string
          description: string | null
          id: string
          is_official: boolean
          is_public: boolean
          is_verified: boolean
          name: string
          owner_id: string
          slug: string | null
        }
        Insert: {
          avatar_url?: string | null
          banner_url?: string | null
          created_at?: string
          description?: string | null
          id?: string
          is_official?: boolean
          is_public?: boolean
          is_verified?: boolean
          name: string
          owner_id?: string
          slug?: string | null
        }
        Update: {
          avatar_url?: string | null
          banner_url?: string | null
          created_at?: string
          description?: string | null
          id?: string
          is_official?: boolean
          is_public?: boolean
          is_verified?: boolean
          name?: string
          owner_id?: string
          slug?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "communities_owner_id_fkey"
            columns: ["owner_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      community_announcements: {
        Row: {
          body_md: string | null
          community_id: string
          created_at: string
          id: string
          pinned: boolean
          posted_by: string | null
          title: string
        }
        Insert: {
          body_md?: string | null
          community_id: string
          created_at?: string
          id?: string
          pinned?: boolean
          posted_by?: string | null
          title: string
        }
        Update: {
          body_md?: string | null
          community_id?: string
          created_at?: string
          id?: string
          pinned?: boolean
          posted_by?: string | null
          title?: string
        }
        Relationships: [
          {
            foreignKeyName: "community_announcements_community_id_fkey"
            columns: ["community_id"]
            referencedRelation: "communities"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "community_announcements_posted_by_fkey"
            columns: ["posted_by"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      community_channels: {
        Row: {
          category_id: string | null
          community_id: string
          conversation_id: string
          position: number
        }
        Insert: {
          category_id?: string | null
          community_id: string
          conversation_id: string
          position?: number
        }
        Update: {
          category_id?: string | null
          community_id?: string
          conversation_id?: string
          position?: number
        }
        Relationships: [
          {
            foreignKeyName: "community_channels_community_id_fkey"
            columns: ["community_id"]
            referencedRelation: "communities"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "community_channels_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "community_channels_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
        ]
      }
      community_members: {
        Row: {
          community_id: string
          joined_at: string
          role: string
          user_id: string
        }
        Insert: {
          community_id: string
          joined_at?: string
          role?: string
          user_id?: string
        }
        Update: {
          community_id?: string
          joined_at?: string
          role?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "community_members_community_id_fkey"
            columns: ["community_id"]
            referencedRelation: "communities"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "community_members_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      contact_lookups: {
        Row: {
          day: string
          numbers: number
          user_id: string
        }
        Insert: {
          day: string
          numbers: number
          user_id: string
        }
        Update: {
          day?: string
          numbers?: number
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "contact_lookups_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      contact_notes: {
        Row: {
          note: string
          owner_id: string
          target_id: string
          updated_at: string
        }
        Insert: {
          note: string
          owner_id: string
          target_id: string
          updated_at?: string
        }
        Update: {
          note?: string
          owner_id?: string
          target_id?: string
          updated_at?: string
        }
        Relationships: [
          {
            foreignKeyName: "contact_notes_owner_id_fkey"
            columns: ["owner_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "contact_notes_target_id_fkey"
            columns: ["target_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      conv_audit_log: {
        Row: {
          action: string
          actor_id: string | null
          at: string
          category: string
          conversation_id: string
          id: number
          meta: NonNullable<Json>
          target_id: string | null
        }
        Insert: {
          action: string
          actor_id?: string | null
          at?: string
          category: string
          conversation_id: string
          id?: never
          meta?: NonNullable<Json>
          target_id?: string | null
        }
        Update: {
          action?: string
          actor_id?: string | null
          at?: string
          category?: string
          conversation_id?: string
          id?: never
          meta?: NonNullable<Json>
          target_id?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "conv_audit_log_actor_id_fkey"
            columns: ["actor_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "conv_audit_log_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "conv_audit_log_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "conv_audit_log_target_id_fkey"
            columns: ["target_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      conv_invite_links: {
        Row: {
          conversation_id: string
          created_at: string
          created_by: string | null
          expires_at: string | null
          id: string
          name: string | null
          requires_approval: boolean
          revoked_at: string | null
          token: string
          usage_limit: number | null
          uses: number
        }
        Insert: {
          conversation_id: string
          created_at?: string
          created_by?: string | null
          expires_at?: string | null
          id?: string
          name?: string | null
          requires_approval?: boolean
          revoked_at?: string | null
          token?: string
          usage_limit?: number | null
          uses?: number
        }
        Update: {
          conversation_id?: string
          created_at?: string
          created_by?: string | null
          expires_at?: string | null
          id?: string
          name?: string | null
          requires_approval?: boolean
          revoked_at?: string | null
          token?: string
          usage_limit?: number | null
          uses?: number
        }
        Relationships: [
          {
            foreignKeyName: "conv_invite_links_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "conv_invite_links_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "conv_invite_links_created_by_fkey"
            columns: ["created_by"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      conv_member_tags: {
        Row: {
          by_admin: boolean
          conversation_id: string
          tag: string
          user_id: string
        }
        Insert: {
          by_admin?: boolean
          conversation_id: string
          tag: string
          user_id: string
        }
        Update: {
          by_admin?: boolean
          conversation_id?: string
          tag?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "conv_member_tags_conversation_id_user_id_fkey"
            columns: ["conversation_id", "user_id"]
            referencedRelation: "conv_members"
            referencedColumns: ["conversation_id", "user_id"]
          },
          {
            foreignKeyName: "conv_member_tags_conversation_id_user_id_fkey"
            columns: ["conversation_id", "user_id"]
            referencedRelation: "my_conv_members"
            referencedColumns: ["conversation_id", "user_id"]
          },
        ]
      }
      conv_members: {
        Row: {
          conversation_id: string
          joined_at: string
          last_read_at: string | null
          role: string
          user_id: string
        }
        Insert: {
          added_by?: string | null
          archived_at?: string | null
          cleared_at?: string | null
          conversation_id: string
          folder_id?: string | null
          joined_at?: string
          last_mention_at?: string | null
          last_read_at?: string | null
          marked_unread?: boolean
          muted_until?: string | null
          pinned_at?: string | null
          removed_at?: string | null
          role?: string
          seen_at?: string | null
          user_id: string
          wallpaper?: string | null
        }
        Update: {
          added_by?: string | null
          archived_at?: string | null
          cleared_at?: string | null
          conversation_id?: string
          folder_id?: string | null
          joined_at?: string
          last_mention_at?: string | null
          last_read_at?: string | null
          marked_unread?: boolean
          muted_until?: string | null
          pinned_at?: string | null
          removed_at?: string | null
          role?: string
          seen_at?: string | null
          user_id?: string
          wallpaper?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "conv_members_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "conv_members_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "conv_members_folder_id_fkey"
            columns: ["folder_id"]
            referencedRelation: "chat_folders"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "conv_members_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      conv_user_state: {
        Row: {
          alias: string | null
          conversation_id: string
          updated_at: string
          user_id: string
        }
        Insert: {
          alias?: string | null
          conversation_id: string
          updated_at?: string
          user_id?: string
        }
        Update: {
          alias?: string | null
          conversation_id?: string
          updated_at?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "conv_user_state_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "conv_user_state_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "conv_user_state_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      conversations: {
        Row: {
          admins_only_post: boolean | null
          allow_member_to_pin: boolean | null
          allow_member_to_set_topic: boolean | null
          announce_only: boolean | null
          archive_when_empty_days: number | null
          archived_at: string | null
          auto_mute_repeated_offenders: boolean | null
          auto_translate_to: string | null
          avatar_url: string | null
          background_image_url: string | null
          bot_messages_allowed: boolean | null
          bubble_radius: number | null
          can_add_members: string | null
          can_edit_info: string | null
          can_pin_messages: string | null
          captcha_on_join: boolean | null
          category: string | null
          channel_pinned_post_id: string | null
          created_at: string
          created_by: string | null
          description: string | null
          disable_member_invites: boolean | null
          disappearing_after_seconds: number | null
          file_visibility: string | null
          font_family: string | null
          group_visibility: string | null
          id: string
          invite_slug: string | null
          invite_token_expires_at: string | null
          is_public: boolean
          join_requires_approval: boolean | null
          last_message_at: string | null
          last_message_preview: string | null
          last_message_sender_id: string | null
          max_members: number | null
          member_list_visibility: string | null
          member_tags_self: boolean | null
          min_account_age_days: number | null
          mod_required_for_first_post: boolean | null
          name: string | null
          pinned_message_id: string | null
          pins_updated_at: string | null
          preferred_language: string | null
          require_email_verified: boolean | null
          require_phone_verified: boolean | null
          restrict_saving: boolean | null
          rules: string | null
          show_join_messages: boolean | null
          show_leave_messages: boolean | null
          slow_mode_seconds: number | null
          subscribers_visible: boolean | null
          theme_color: string | null
          type: string
          welcome_message: string | null
          wiki_enabled: boolean | null
          is_open_to_all: boolean | null
          shown_member_count: number | null
        }
        Insert: {
          admins_only_post?: boolean | null
          allow_member_to_pin?: boolean | null
          allow_member_to_set_topic?: boolean | null
          announce_only?: boolean | null
          archive_when_empty_days?: number | null
          archived_at?: string | null
          auto_mute_repeated_offenders?: boolean | null
          auto_translate_to?: string | null
          avatar_url?: string | null
          background_image_url?: string | null
          bot_messages_allowed?: boolean | null
          bubble_radius?: number | null
          can_add_members?: string | null
          can_edit_info?: string | null
          can_pin_messages?: string | null
          captcha_on_join?: boolean | null
          category?: string | null
          channel_pinned_post_id?: string | null
          created_at?: string
          created_by?: string | null
          description?: string | null
          disable_member_invites?: boolean | null
          disappearing_after_seconds?: number | null
          dm_pair?: string | null
          file_visibility?: string | null
          font_family?: string | null
          group_visibility?: string | null
          id?: string
          invite_slug?: string | null
          invite_token?: string | null
          invite_token_created_at?: string | null
          invite_token_expires_at?: string | null
          is_public?: boolean
          join_requires_approval?: boolean | null
          last_message_at?: string | null
          last_message_preview?: string | null
          last_message_sender_id?: string | null
          max_members?: number | null
          member_list_visibility?: string | null
          member_tags_self?: boolean | null
          min_account_age_days?: number | null
          mod_required_for_first_post?: boolean | null
          name?: string | null
          pinned_message_id?: string | null
          pins_updated_at?: string | null
          preferred_language?: string | null
          require_email_verified?: boolean | null
          require_phone_verified?: boolean | null
          restrict_saving?: boolean | null
          rules?: string | null
          show_join_messages?: boolean | null
          show_leave_messages?: boolean | null
          slow_mode_seconds?: number | null
          subscribers_visible?: boolean | null
          theme_color?: string | null
          type: string
          welcome_message?: string | null
          wiki_enabled?: boolean | null
        }
        Update: {
          admins_only_post?: boolean | null
          allow_member_to_pin?: boolean | null
          allow_member_to_set_topic?: boolean | null
          announce_only?: boolean | null
          archive_when_empty_days?: number | null
          archived_at?: string | null
          auto_mute_repeated_offenders?: boolean | null
          auto_translate_to?: string | null
          avatar_url?: string | null
          background_image_url?: string | null
          bot_messages_allowed?: boolean | null
          bubble_radius?: number | null
          can_add_members?: string | null
          can_edit_info?: string | null
          can_pin_messages?: string | null
          captcha_on_join?: boolean | null
          category?: string | null
          channel_pinned_post_id?: string | null
          created_at?: string
          created_by?: string | null
          description?: string | null
          disable_member_invites?: boolean | null
          disappearing_after_seconds?: number | null
          dm_pair?: string | null
          file_visibility?: string | null
          font_family?: string | null
          group_visibility?: string | null
          id?: string
          invite_slug?: string | null
          invite_token?: string | null
          invite_token_created_at?: string | null
          invite_token_expires_at?: string | null
          is_public?: boolean
          join_requires_approval?: boolean | null
          last_message_at?: string | null
          last_message_preview?: string | null
          last_message_sender_id?: string | null
          max_members?: number | null
          member_list_visibility?: string | null
          member_tags_self?: boolean | null
          min_account_age_days?: number | null
          mod_required_for_first_post?: boolean | null
          name?: string | null
          pinned_message_id?: string | null
          pins_updated_at?: string | null
          preferred_language?: string | null
          require_email_verified?: boolean | null
          require_phone_verified?: boolean | null
          restrict_saving?: boolean | null
          rules?: string | null
          show_join_messages?: boolean | null
          show_leave_messages?: boolean | null
          slow_mode_seconds?: number | null
          subscribers_visible?: boolean | null
          theme_color?: string | null
          type?: string
          welcome_message?: string | null
          wiki_enabled?: boolean | null
        }
        Relationships: [
          {
            foreignKeyName: "conversations_created_by_fkey"
            columns: ["created_by"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      course_enrollments: {
        Row: {
          completed_at: string | null
          course_id: string
          enrolled_at: string
          user_id: string
        }
        Insert: {
          completed_at?: string | null
          course_id: string
          enrolled_at?: string
          user_id?: string
        }
        Update: {
          completed_at?: string | null
          course_id?: string
          enrolled_at?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "course_enrollments_course_id_fkey"
            columns: ["course_id"]
            referencedRelation: "courses"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "course_enrollments_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      course_lessons: {
        Row: {
          content_md: string | null
          course_id: string
          duration_s: number | null
          id: string
          position: number
          title: string
          video_url: string | null
        }
        Insert: {
          content_md?: string | null
          course_id: string
          duration_s?: number | null
          id?: string
          position: number
          title: string
          video_url?: string | null
        }
        Update: {
          content_md?: string | null
          course_id?: string
          duration_s?: number | null
          id?: string
          position?: number
          title?: string
          video_url?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "course_lessons_course_id_fkey"
            columns: ["course_id"]
            referencedRelation: "courses"
            referencedColumns: ["id"]
          },
        ]
      }
      courses: {
        Row: {
          category: string | null
          cover_url: string | null
          created_at: string
          description: string | null
          id: string
          instructor_id: string
          is_published: boolean
          level: string | null
          title: string
          course_learner_count: number | null
          course_lesson_count: number | null
        }
        Insert: {
          category?: string | null
          cover_url?: string | null
          created_at?: string
          description?: string | null
          id?: string
          instructor_id?: string
          is_published?: boolean
          level?: string | null
          title: string
        }
        Update: {
          category?: string | null
          cover_url?: string | null
          created_at?: string
          description?: string | null
          id?: string
          instructor_id?: string
          is_published?: boolean
          level?: string | null
          title?: string
        }
        Relationships: [
          {
            foreignKeyName: "courses_instructor_id_fkey"
            columns: ["instructor_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      creator_profiles: {
        Row: {
          about: string | null
          created_at: string
          hero_url: string | null
          total_received: number
          user_id: string
        }
        Insert: {
          about?: string | null
          created_at?: string
          hero_url?: string | null
          total_received?: number
          user_id: string
        }
        Update: {
          about?: string | null
          created_at?: string
          hero_url?: string | null
          total_received?: number
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "creator_profiles_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      creator_tiers: {
        Row: {
          archived_at: string | null
          benefits: string[]
          creator_id: string
          description: string | null
          id: string
          monthly_price: number
          name: string
          position: number
        }
        Insert: {
          archived_at?: string | null
          benefits?: string[]
          creator_id: string
          description?: string | null
          id?: string
          monthly_price: number
          name: string
          position?: number
        }
        Update: {
          archived_at?: string | null
          benefits?: string[]
          creator_id?: string
          description?: string | null
          id?: string
          monthly_price?: number
          name?: string
          position?: number
        }
        Relationships: [
          {
            foreignKeyName: "creator_tiers_creator_id_fkey"
            columns: ["creator_id"]
            referencedRelation: "creator_profiles"
            referencedColumns: ["user_id"]
          },
        ]
      }
      crisis_contacts: {
        Row: {
          contact_user_id: string | null
          name: string
          phone: string | null
          position: number
          relationship: string | null
          user_id: string
        }
        Insert: {
          contact_user_id?: string | null
          name: string
          phone?: string | null
          position?: number
          relationship?: string | null
          user_id?: string
        }
        Update: {
          contact_user_id?: string | null
          name?: string
          phone?: string | null
          position?: number
          relationship?: string | null
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "crisis_contacts_contact_user_id_fkey"
            columns: ["contact_user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "crisis_contacts_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      custom_reactions: {
        Row: {
          created_at: string
          id: string
          image_url: string
          is_animated: boolean
          is_public: boolean
          name: string
          owner_id: string
        }
        Insert: {
          created_at?: string
          id?: string
          image_url: string
          is_animated?: boolean
          is_public?: boolean
          name: string
          owner_id?: string
        }
        Update: {
          created_at?: string
          id?: string
          image_url?: string
          is_animated?: boolean
          is_public?: boolean
          name?: string
          owner_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "custom_reactions_owner_id_fkey"
            columns: ["owner_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      daily_uses: {
        Row: {
          amount: number
          day: string
          user_id: string
          what: string
        }
        Insert: {
          amount: number
          day?: string
          user_id: string
          what: string
        }
        Update: {
          amount?: number
          day?: string
          user_id?: string
          what?: string
        }
        Relationships: []
      }
      drel_members: {
        Row: {
          drel_id: string
          joined_at: string
          role: string
          user_id: string
        }
        Insert: {
          drel_id: string
          joined_at?: string
          role?: string
          user_id: string
        }
        Update: {
          drel_id?: string
          joined_at?: string
          role?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "drel_members_drel_id_fkey"
            columns: ["drel_id"]
            referencedRelation: "game_drels"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "drel_members_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      dsar_requests: {
        Row: {
          completed_at: string | null
          id: string
          kind: string
          payload_url: string | null
          requested_at: string
          status: string
          user_id: string
        }
        Insert: {
          completed_at?: string | null
          id?: string
          kind: string
          payload_url?: string | null
          requested_at?: string
          status?: string
          user_id: string
        }
        Update: {
          completed_at?: string | null
          id?: string
          kind?: string
          payload_url?: string | null
          requested_at?: string
          status?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "dsar_requests_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      event_attendees: {
        Row: {
          event_id: string
          responded_at: string
          rsvp: string
          user_id: string
        }
        Insert: {
          event_id: string
          responded_at?: string
          rsvp: string
          user_id?: string
        }
        Update: {
          event_id?: string
          responded_at?: string
          rsvp?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "event_attendees_event_id_fkey"
            columns: ["event_id"]
            referencedRelation: "events"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "event_attendees_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      event_invites: {
        Row: {
          created_at: string
          event_id: string
          id: string
          invitee_id: string
          inviter_id: string
          status: string
        }
        Insert: {
          created_at?: string
          event_id: string
          id?: string
          invitee_id: string
          inviter_id: string
          status?: string
        }
        Update: {
          created_at?: string
          event_id?: string
          id?: string
          invitee_id?: string
          inviter_id?: string
          status?: string
        }
        Relationships: [
          {
            foreignKeyName: "event_invites_event_id_fkey"
            columns: ["event_id"]
            referencedRelation: "events"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "event_invites_invitee_id_fkey"
            columns: ["invitee_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "event_invites_inviter_id_fkey"
            columns: ["inviter_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      events: {
        Row: {
          all_day: boolean
          conversation_id: string | null
          cover_image_url: string | null
          created_at: string
          creator_id: string
          description: string | null
          ends_at: string | null
          id: string
          location_text: string | null
          starts_at: string
          timezone: string | null
          title: string
        }
        Insert: {
          all_day?: boolean
          conversation_id?: string | null
          cover_image_url?: string | null
          created_at?: string
          creator_id?: string
          description?: string | null
          ends_at?: string | null
          id?: string
          location_text?: string | null
          starts_at: string
          timezone?: string | null
          title: string
        }
        Update: {
          all_day?: boolean
          conversation_id?: string | null
          cover_image_url?: string | null
          created_at?: string
          creator_id?: string
          description?: string | null
          ends_at?: string | null
          id?: string
          location_text?: string | null
          starts_at?: string
          timezone?: string | null
          title?: string
        }
        Relationships: [
          {
            foreignKeyName: "events_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "events_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "events_creator_id_fkey"
            columns: ["creator_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      exercise_logs: {
        Row: {
          activity: string
          calories: number | null
          duration_min: number
          id: string
          logged_at: string
          user_id: string
        }
        Insert: {
          activity: string
          calories?: number | null
          duration_min: number
          id?: string
          logged_at?: string
          user_id?: string
        }
        Update: {
          activity?: string
          calories?: number | null
          duration_min?: number
          id?: string
          logged_at?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "exercise_logs_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      family_links: {
        Row: {
          confirmed: boolean
          created_at: string
          id: string
          related_user_id: string
          relationship: string | null
          user_id: string
        }
        Insert: {
          confirmed?: boolean
          created_at?: string
          id?: string
          related_user_id: string
          relationship?: string | null
          user_id?: string
        }
        Update: {
          confirmed?: boolean
          created_at?: string
          id?: string
          related_user_id?: string
          relationship?: string | null
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "family_links_related_user_id_fkey"
            columns: ["related_user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "family_links_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      favourite_contacts: {
        Row: {
          contact_id: string
          created_at: string
          id: string
          user_id: string
        }
        Insert: {
          contact_id: string
          created_at?: string
          id?: string
          user_id?: string
        }
        Update: {
          contact_id?: string
          created_at?: string
          id?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "favourite_contacts_contact_id_fkey"
            columns: ["contact_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "favourite_contacts_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      file_removals: {
        Row: {
          bucket: string
          id: number
          name: string
        }
        Insert: {
          bucket: string
          id?: never
          name: string
        }
        Update: {
          bucket?: string
          id?: never
          name?: string
        }
        Relationships: []
      }
      form_anonymous_responders: {
        Row: {
          form_id: string
          user_id: string
        }
        Insert: {
          form_id: string
          user_id: string
        }
        Update: {
          form_id?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "form_anonymous_responders_form_id_fkey"
            columns: ["form_id"]
            referencedRelation: "forms"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "form_anonymous_responders_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      form_questions: {
        Row: {
          form_id: string
          id: string
          kind: string
          options: string[]
          position: number
          prompt: string
          required: boolean
        }
        Insert: {
          form_id: string
          id?: string
          kind?: string
          options?: string[]
          position?: number
          prompt: string
          required?: boolean
        }
        Update: {
          form_id?: string
          id?: string
          kind?: string
          options?: string[]
          position?: number
          prompt?: string
          required?: boolean
        }
        Relationships: [
          {
            foreignKeyName: "form_questions_form_id_fkey"
            columns: ["form_id"]
            referencedRelation: "forms"
            referencedColumns: ["id"]
          },
        ]
      }
      form_response_answers: {
        Row: {
          answer: string | null
          answer_multi: string[] | null
          question_id: string
          response_id: string
        }
        Insert: {
          answer?: string | null
          answer_multi?: string[] | null
          question_id: string
          response_id: string
        }
        Update: {
          answer?: string | null
          answer_multi?: string[] | null
          question_id?: string
          response_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "form_response_answers_question_id_fkey"
            columns: ["question_id"]
            referencedRelation: "form_questions"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "form_response_answers_response_id_fkey"
            columns: ["response_id"]
            referencedRelation: "form_responses"
            referencedColumns: ["id"]
          },
        ]
      }
      form_responses: {
        Row: {
          form_id: string
          id: string
          responder_id: string | null
          size_bytes: number
          submitted_at: string | null
        }
        Insert: {
          form_id: string
          id?: string
          responder_id?: string | null
          size_bytes?: number
          submitted_at?: string | null
        }
        Update: {
          form_id?: string
          id?: string
          responder_id?: string | null
          size_bytes?: number
          submitted_at?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "form_responses_form_id_fkey"
            columns: ["form_id"]
            referencedRelation: "forms"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "form_responses_responder_id_fkey"
            columns: ["responder_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      forms: {
        Row: {
          allow_multiple_responses: boolean
          created_at: string
          description: string | null
          expires_at: string | null
          id: string
          is_anonymous: boolean
          owner_id: string
          requires_signin: boolean
          response_count: number
          title: string
        }
        Insert: {
          allow_multiple_responses?: boolean
          created_at?: string
          description?: string | null
          expires_at?: string | null
          id?: string
          is_anonymous?: boolean
          owner_id?: string
          requires_signin?: boolean
          response_count?: number
          title: string
        }
        Update: {
          allow_multiple_responses?: boolean
          created_at?: string
          description?: string | null
          expires_at?: string | null
          id?: string
          is_anonymous?: boolean
          owner_id?: string
          requires_signin?: boolean
          response_count?: number
          title?: string
        }
        Relationships: [
          {
            foreignKeyName: "forms_owner_id_fkey"
            columns: ["owner_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      game_drels: {
        Row: {
          created_at: string
          description: string | null
          founder_id: string
          game_id: string | null
          id: string
          name: string
          tag: string | null
        }
        Insert: {
          created_at?: string
          description?: string | null
          founder_id: string
          game_id?: string | null
          id?: string
          name: string
          tag?: string | null
        }
        Update: {
          created_at?: string
          description?: string | null
          founder_id?: string
          game_id?: string | null
          id?: string
          name?: string
          tag?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "game_drels_founder_id_fkey"
            columns: ["founder_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "game_drels_game_id_fkey"
            columns: ["game_id"]
            referencedRelation: "games"
            referencedColumns: ["id"]
          },
        ]
      }
      game_invites: {
        Row: {
          created_at: string
          from_user: string
          game_id: string | null
          id: string
          message: string | null
          status: string
          to_user: string
        }
        Insert: {
          created_at?: string
          from_user: string
          game_id?: string | null
          id?: string
          message?: string | null
          status?: string
          to_user: string
        }
        Update: {
          created_at?: string
          from_user?: string
          game_id?: string | null
          id?: string
          message?: string | null
          status?: string
          to_user?: string
        }
        Relationships: [
          {
            foreignKeyName: "game_invites_from_user_fkey"
            columns: ["from_user"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "game_invites_game_id_fkey"
            columns: ["game_id"]
            referencedRelation: "games"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "game_invites_to_user_fkey"
            columns: ["to_user"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      game_profiles: {
        Row: {
          bio: string | null
          gamertag: string | null
          user_id: string
        }
        Insert: {
          bio?: string | null
          gamertag?: string | null
          user_id: string
        }
        Update: {
          bio?: string | null
          gamertag?: string | null
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "game_profiles_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      games: {
        Row: {
          cover_url: string | null
          id: string
          is_official: boolean
          name: string
          publisher: string | null
        }
        Insert: {
          cover_url?: string | null
          created_by?: string | null
          id?: string
          is_official?: boolean
          name: string
          publisher?: string | null
        }
        Update: {
          cover_url?: string | null
          created_by?: string | null
          id?: string
          is_official?: boolean
          name?: string
          publisher?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "games_created_by_fkey"
            columns: ["created_by"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      gift_sends: {
        Row: {
          coins: number
          created_at: string
          gift_id: string | null
          id: string
          note: string | null
          pinned_at: string | null
          recipient_id: string
          sender_id: string | null
        }
        Insert: {
          coins: number
          created_at?: string
          gift_id?: string | null
          id: string
          note?: string | null
          pinned_at?: string | null
          recipient_id: string
          sender_id?: string | null
        }
        Update: {
          coins?: number
          created_at?: string
          gift_id?: string | null
          id?: string
          note?: string | null
          pinned_at?: string | null
          recipient_id?: string
          sender_id?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "gift_sends_gift_id_fkey"
            columns: ["gift_id"]
            referencedRelation: "gifts"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "gift_sends_recipient_id_fkey"
            columns: ["recipient_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "gift_sends_sender_id_fkey"
            columns: ["sender_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      gifts: {
        Row: {
          icon: string
          id: string
          name: string
          price_coins: number
        }
        Insert: {
          icon: string
          id: string
          name: string
          price_coins: number
        }
        Update: {
          icon?: string
          id?: string
          name?: string
          price_coins?: number
        }
        Relationships: []
      }
      governance_proposal_comments: {
        Row: {
          body: string
          created_at: string
          id: string
          proposal_id: string
          user_id: string
        }
        Insert: {
          body: string
          created_at?: string
          id?: string
          proposal_id: string
          user_id?: string
        }
        Update: {
          body?: string
          created_at?: string
          id?: string
          proposal_id?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "governance_proposal_comments_proposal_id_fkey"
            columns: ["proposal_id"]
            referencedRelation: "governance_proposals"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "governance_proposal_comments_proposal_id_fkey"
            columns: ["proposal_id"]
            referencedRelation: "governance_tallies"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "governance_proposal_comments_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      governance_proposals: {
        Row: {
          body: string | null
          closed_at: string | null
          closed_by: string | null
          closes_at: string | null
          community_id: string
          created_at: string
          id: string
          options: string[]
          proposer_id: string | null
          status: string
          title: string
        }
        Insert: {
          body?: string | null
          closed_at?: string | null
          closed_by?: string | null
          closes_at?: string | null
          community_id: string
          created_at?: string
          id?: string
          options: string[]
          proposer_id?: string | null
          status?: string
          title: string
        }
        Update: {
          body?: string | null
          closed_at?: string | null
          closed_by?: string | null
          closes_at?: string | null
          community_id?: string
          created_at?: string
          id?: string
          options?: string[]
          proposer_id?: string | null
          status?: string
          title?: string
        }
        Relationships: [
          {
            foreignKeyName: "governance_proposals_closed_by_fkey"
            columns: ["closed_by"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "governance_proposals_community_id_fkey"
            columns: ["community_id"]
            referencedRelation: "communities"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "governance_proposals_proposer_id_fkey"
            columns: ["proposer_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      governance_votes: {
        Row: {
          option_index: number
          proposal_id: string
          user_id: string
          voted_at: string
        }
        Insert: {
          option_index: number
          proposal_id: string
          user_id?: string
          voted_at?: string
        }
        Update: {
          option_index?: number
          proposal_id?: string
          user_id?: string
          voted_at?: string
        }
        Relationships: [
          {
            foreignKeyName: "governance_votes_proposal_id_fkey"
            columns: ["proposal_id"]
            referencedRelation: "governance_proposals"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "governance_votes_proposal_id_fkey"
            columns: ["proposal_id"]
            referencedRelation: "governance_tallies"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "governance_votes_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      household_members: {
        Row: {
          avatar_url: string | null
          birthdate: string | null
          created_at: string
          id: string
          is_pet: boolean
          name: string
          notes: string | null
          owner_id: string
          relationship: string | null
        }
        Insert: {
          avatar_url?: string | null
          birthdate?: string | null
          created_at?: string
          id?: string
          is_pet?: boolean
          name: string
          notes?: string | null
          owner_id?: string
          relationship?: string | null
        }
        Update: {
          avatar_url?: string | null
          birthdate?: string | null
          created_at?: string
          id?: string
          is_pet?: boolean
          name?: string
          notes?: string | null
          owner_id?: string
          relationship?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "household_members_owner_id_fkey"
            columns: ["owner_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      issued_invite_tokens: {
        Row: {
          token: string
        }
        Insert: {
          token: string
        }
        Update: {
          token?: string
        }
        Relationships: []
      }
      join_requests: {
        Row: {
          conversation_id: string
          counted_link_id: string | null
          created_at: string
          decided_at: string | null
          decided_by: string | null
          id: string
          invite_link_id: string | null
          status: string
          user_id: string
        }
        Insert: {
          conversation_id: string
          counted_link_id?: string | null
          created_at?: string
          decided_at?: string | null
          decided_by?: string | null
          id?: string
          invite_link_id?: string | null
          status?: string
          user_id?: string
        }
        Update: {
          conversation_id?: string
          counted_link_id?: string | null
          created_at?: string
          decided_at?: string | null
          decided_by?: string | null
          id?: string
          invite_link_id?: string | null
          status?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "join_requests_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "join_requests_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "join_requests_decided_by_fkey"
            columns: ["decided_by"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "join_requests_invite_link_id_fkey"
            columns: ["invite_link_id"]
            referencedRelation: "conv_invite_links"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "join_requests_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      journal_entries: {
        Row: {
          author_id: string
          body: string
          created_at: string
          entry_for: string
          id: string
          journal_id: string
          location: string | null
          mood: string | null
          title: string | null
          weather: string | null
        }
        Insert: {
          author_id?: string
          body: string
          created_at?: string
          entry_for?: string
          id?: string
          journal_id: string
          location?: string | null
          mood?: string | null
          title?: string | null
          weather?: string | null
        }
        Update: {
          author_id?: string
          body?: string
          created_at?: string
          entry_for?: string
          id?: string
          journal_id?: string
          location?: string | null
          mood?: string | null
          title?: string | null
          weather?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "journal_entries_author_id_fkey"
            columns: ["author_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "journal_entries_journal_id_fkey"
            columns: ["journal_id"]
            referencedRelation: "journals"
            referencedColumns: ["id"]
          },
        ]
      }
      journal_prompts: {
        Row: {
          active: boolean
          category: string | null
          id: string
          prompt: string
        }
        Insert: {
          active?: boolean
          category?: string | null
          id?: string
          prompt: string
        }
        Update: {
          active?: boolean
          category?: string | null
          id?: string
          prompt?: string
        }
        Relationships: []
      }
      journal_streaks: {
        Row: {
          current_streak: number
          last_entry_date: string | null
          longest_streak: number
          updated_at: string
          user_id: string
        }
        Insert: {
          current_streak?: number
          last_entry_date?: string | null
          longest_streak?: number
          updated_at?: string
          user_id?: string
        }
        Update: {
          current_streak?: number
          last_entry_date?: string | null
          longest_streak?: number
          updated_at?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "journal_streaks_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      journals: {
        Row: {
          created_at: string
          description: string | null
          id: string
          owner_id: string
          title: string
        }
        Insert: {
          created_at?: string
          description?: string | null
          id?: string
          owner_id?: string
          title: string
        }
        Update: {
          created_at?: string
          description?: string | null
          id?: string
          owner_id?: string
          title?: string
        }
        Relationships: [
          {
            foreignKeyName: "journals_owner_id_fkey"
            columns: ["owner_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      kanban_columns: {
        Row: {
          id: string
          name: string
          position: number
          project_id: string
        }
        Insert: {
          id?: string
          name: string
          position?: number
          project_id: string
        }
        Update: {
          id?: string
          name?: string
          position?: number
          project_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "kanban_columns_project_id_fkey"
            columns: ["project_id"]
            referencedRelation: "projects"
            referencedColumns: ["id"]
          },
        ]
      }
      lesson_progress: {
        Row: {
          completed_at: string | null
          lesson_id: string
          updated_at: string
          user_id: string
        }
        Insert: {
          completed_at?: string | null
          lesson_id: string
          updated_at?: string
          user_id?: string
        }
        Update: {
          completed_at?: string | null
          lesson_id?: string
          updated_at?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "lesson_progress_lesson_id_fkey"
            columns: ["lesson_id"]
            referencedRelation: "course_lessons"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "lesson_progress_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      link_previews: {
        Row: {
          description: string | null
          fetched_at: string
          image_url: string | null
          ok: boolean
          site_name: string | null
          title: string | null
          url: string
        }
        Insert: {
          description?: string | null
          fetched_at?: string
          image_url?: string | null
          ok: boolean
          site_name?: string | null
          title?: string | null
          url: string
        }
        Update: {
          description?: string | null
          fetched_at?: string
          image_url?: string | null
          ok?: boolean
          site_name?: string | null
          title?: string | null
          url?: string
        }
        Relationships: []
      }
      linked_accounts: {
        Row: {
          created_at: string
          id: string
          is_default: boolean
          label: string | null
          linked_user_id: string
          primary_user_id: string
        }
        Insert: {
          created_at?: string
          id?: string
          is_default?: boolean
          label?: string | null
          linked_user_id: string
          primary_user_id: string
        }
        Update: {
          created_at?: string
          id?: string
          is_default?: boolean
          label?: string | null
          linked_user_id?: string
          primary_user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "linked_accounts_linked_user_id_fkey"
            columns: ["linked_user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "linked_accounts_primary_user_id_fkey"
            columns: ["primary_user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      listening_history: {
        Row: {
          artist: string | null
          id: string
          played_at: string
          title: string | null
          track_url: string
          user_id: string
        }
        Insert: {
          artist?: string | null
          id?: string
          played_at?: string
          title?: string | null
          track_url: string
          user_id?: string
        }
        Update: {
          artist?: string | null
          id?: string
          played_at?: string
          title?: string | null
          track_url?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "listening_history_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      live_doc_collaborators: {
        Row: {
          created_at: string
          document_id: string
          permission: string
          user_id: string
        }
        Insert: {
          created_at?: string
          document_id: string
          permission?: string
          user_id: string
        }
        Update: {
          created_at?: string
          document_id?: string
          permission?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "live_doc_collaborators_document_id_fkey"
            columns: ["document_id"]
            referencedRelation: "live_documents"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "live_doc_collaborators_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      live_doc_revisions: {
        Row: {
          created_at: string
          document_id: string
          editor_id: string | null
          id: string
          patch: NonNullable<Json>
        }
        Insert: {
          created_at?: string
          document_id: string
          editor_id?: string | null
          id?: string
          patch: NonNullable<Json>
        }
        Update: {
          created_at?: string
          document_id?: string
          editor_id?: string | null
          id?: string
          patch?: NonNullable<Json>
        }
        Relationships: [
          {
            foreignKeyName: "live_doc_revisions_document_id_fkey"
            columns: ["document_id"]
            referencedRelation: "live_documents"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "live_doc_revisions_editor_id_fkey"
            columns: ["editor_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      live_documents: {
        Row: {
          body_md: string
          conversation_id: string | null
          created_at: string
          first_line: string
          id: string
          last_edited_by: string | null
          owner_id: string
          title: string
          updated_at: string
        }
        Insert: {
          body_md?: string
          conversation_id?: string | null
          created_at?: string
          first_line?: never
          id?: string
          last_edited_by?: string | null
          owner_id?: string
          title?: string
          updated_at?: string
        }
        Update: {
          body_md?: string
          conversation_id?: string | null
          created_at?: string
          first_line?: never
          id?: string
          last_edited_by?: string | null
          owner_id?: string
          title?: string
          updated_at?: string
        }
        Relationships: [
          {
            foreignKeyName: "live_documents_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "live_documents_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "live_documents_last_edited_by_fkey"
            columns: ["last_edited_by"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "live_documents_owner_id_fkey"
            columns: ["owner_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      live_events: {
        Row: {
          audience: string
          created_at: string
          detail: NonNullable<Json>
          id: string
          kind: string
        }
        Insert: {
          audience: string
          created_at?: string
          detail?: NonNullable<Json>
          id?: string
          kind: string
        }
        Update: {
          audience?: string
          created_at?: string
          detail?: NonNullable<Json>
          id?: string
          kind?: string
        }
        Relationships: []
      }
      live_location_shares: {
        Row: {
          conversation_id: string
          current_lat: number | null
          current_lng: number | null
          expires_at: string
          id: string
          last_update_at: string | null
          sharer_id: string
          started_at: string
        }
        Insert: {
          conversation_id: string
          current_lat?: number | null
          current_lng?: number | null
          expires_at: string
          id?: string
          last_update_at?: string | null
          sharer_id?: string
          started_at?: string
        }
        Update: {
          conversation_id?: string
          current_lat?: number | null
          current_lng?: number | null
          expires_at?: string
          id?: string
          last_update_at?: string | null
          sharer_id?: string
          started_at?: string
        }
        Relationships: [
          {
            foreignKeyName: "live_location_shares_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "live_location_shares_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "live_location_shares_sharer_id_fkey"
            columns: ["sharer_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      live_streams: {
        Row: {
          access: string
          conversation_id: string | null
          ended_at: string | null
          host_id: string
          id: string
          price_coins: number | null
          started_at: string
          status: string
          title: string | null
        }
        Insert: {
          access?: string
          conversation_id?: string | null
          ended_at?: string | null
          host_id: string
          id: string
          price_coins?: number | null
          started_at?: string
          status?: string
          title?: string | null
        }
        Update: {
          access?: string
          conversation_id?: string | null
          ended_at?: string | null
          host_id?: string
          id?: string
          price_coins?: number | null
          started_at?: string
          status?: string
          title?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "live_streams_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "live_streams_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "live_streams_host_id_fkey"
            columns: ["host_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "live_streams_id_fkey"
            columns: ["id"]
            referencedRelation: "voice_rooms"
            referencedColumns: ["id"]
          },
        ]
      }
      login_log: {
        Row: {
          app_version: string | null
          device_label: string | null
          id: string
          occurred_at: string
          platform: string
          user_id: string
        }
        Insert: {
          app_version?: string | null
          device_label?: string | null
          id?: string
          occurred_at?: string
          platform: string
          user_id: string
        }
        Update: {
          app_version?: string | null
          device_label?: string | null
          id?: string
          occurred_at?: string
          platform?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "login_log_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      marketplace_offers: {
        Row: {
          buyer_id: string
          created_at: string
          id: string
          message: string | null
          offer_price: number
          product_id: string
          responded_at: string | null
          status: string
        }
        Insert: {
          buyer_id: string
          created_at?: string
          id?: string
          message?: string | null
          offer_price: number
          product_id: string
          responded_at?: string | null
          status?: string
        }
        Update: {
          buyer_id?: string
          created_at?: string
          id?: string
          message?: string | null
          offer_price?: number
          product_id?: string
          responded_at?: string | null
          status?: string
        }
        Relationships: [
          {
            foreignKeyName: "marketplace_offers_buyer_id_fkey"
            columns: ["buyer_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "marketplace_offers_product_id_fkey"
            columns: ["product_id"]
            referencedRelation: "product_listings"
            referencedColumns: ["id"]
          },
        ]
      }
      match_history: {
        Row: {
          game_id: string
          id: string
          opponent: string | null
          outcome: string
          played_at: string
          score: number | null
          user_id: string
        }
        Insert: {
          game_id: string
          id?: string
          opponent?: string | null
          outcome: string
          played_at?: string
          score?: number | null
          user_id: string
        }
        Update: {
          game_id?: string
          id?: string
          opponent?: string | null
          outcome?: string
          played_at?: string
          score?: number | null
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "match_history_game_id_fkey"
            columns: ["game_id"]
            referencedRelation: "games"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "match_history_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      meditation_sessions: {
        Row: {
          completed: boolean
          duration_s: number
          id: string
          kind: string
          started_at: string
          user_id: string
        }
        Insert: {
          completed?: boolean
          duration_s: number
          id?: string
          kind: string
          started_at?: string
          user_id?: string
        }
        Update: {
          completed?: boolean
          duration_s?: number
          id?: string
          kind?: string
          started_at?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "meditation_sessions_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      message_drafts_cross_device: {
        Row: {
          body: string
          conversation_id: string
          updated_at: string
          user_id: string
        }
        Insert: {
          body: string
          conversation_id: string
          updated_at: string
          user_id?: string
        }
        Update: {
          body?: string
          conversation_id?: string
          updated_at?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "message_drafts_cross_device_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "message_drafts_cross_device_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "message_drafts_cross_device_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      message_edits: {
        Row: {
          content: string | null
          edited_at: string
          id: string
          message_id: string
        }
        Insert: {
          content?: string | null
          edited_at?: string
          id?: string
          message_id: string
        }
        Update: {
          content?: string | null
          edited_at?: string
          id?: string
          message_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "message_edits_message_id_fkey"
            columns: ["message_id"]
            referencedRelation: "messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "message_edits_message_id_fkey"
            columns: ["message_id"]
            referencedRelation: "shown_messages"
            referencedColumns: ["id"]
          },
        ]
      }
      message_hides: {
        Row: {
          conversation_id: string
          message_id: string
          user_id: string
        }
        Insert: {
          conversation_id: string
          message_id: string
          user_id?: string
        }
        Update: {
          conversation_id?: string
          message_id?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "message_hides_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "message_hides_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "message_hides_message_id_fkey"
            columns: ["message_id"]
            referencedRelation: "messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "message_hides_message_id_fkey"
            columns: ["message_id"]
            referencedRelation: "shown_messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "message_hides_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      message_tasks: {
        Row: {
          created_at: string
          done_at: string | null
          due_at: string | null
          id: string
          message_id: string | null
          notes: string | null
          title: string
          user_id: string
        }
        Insert: {
          created_at?: string
          done_at?: string | null
          due_at?: string | null
          id?: string
          message_id?: string | null
          notes?: string | null
          title: string
          user_id?: string
        }
        Update: {
          created_at?: string
          done_at?: string | null
          due_at?: string | null
          id?: string
          message_id?: string | null
          notes?: string | null
          title?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "message_tasks_message_id_fkey"
            columns: ["message_id"]
            referencedRelation: "messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "message_tasks_message_id_fkey"
            columns: ["message_id"]
            referencedRelation: "shown_messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "message_tasks_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      message_thread_subscribers: {
        Row: {
          thread_id: string
          user_id: string
        }
        Insert: {
          thread_id: string
          user_id?: string
        }
        Update: {
          thread_id?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "message_thread_subscribers_thread_id_fkey"
            columns: ["thread_id"]
            referencedRelation: "message_threads"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "message_thread_subscribers_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      message_threads: {
        Row: {
          conversation_id: string
          created_at: string
          id: string
          pinned: boolean
          resolved_at: string | null
          root_message_id: string
          title: string | null
        }
        Insert: {
          conversation_id: string
          created_at?: string
          id?: string
          pinned?: boolean
          resolved_at?: string | null
          root_message_id: string
          title?: string | null
        }
        Update: {
          conversation_id?: string
          created_at?: string
          id?: string
          pinned?: boolean
          resolved_at?: string | null
          root_message_id?: string
          title?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "message_threads_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "message_threads_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "message_threads_root_message_id_fkey"
            columns: ["root_message_id"]
            referencedRelation: "messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "message_threads_root_message_id_fkey"
            columns: ["root_message_id"]
            referencedRelation: "shown_messages"
            referencedColumns: ["id"]
          },
        ]
      }
      messages: {
        Row: {
          alt_text: string | null
          bookmarked: boolean
          client_metadata: Json | null
          content: string | null
          conversation_id: string
          created_at: string
          delayed_until: string | null
          edited_at: string | null
          expire_after_read_seconds: number | null
          expires_at: string | null
          forward_count: number
          forwarded_from: string | null
          id: string
          is_exclusive: boolean
          is_forwarded: boolean
          is_important: boolean
          is_secret: boolean
          is_system: boolean
          media_name: string | null
          media_type: string | null
          media_url: string | null
          parent_thread_id: string | null
          reply_to_id: string | null
          sender_id: string | null
          subtype: string | null
          thread_count: number
          thread_root_id: string | null
          view_once: boolean
          view_once_opens: number
          is_searchable: boolean | null
          logged_preview: string | null
          message_preview: string | null
          system_text: string | null
          view_once_seen_at: string | null
          view_once_url: string | null
        }
        Insert: {
          alt_text?: string | null
          bookmarked?: boolean
          client_metadata?: Json | null
          content?: string | null
          conversation_id: string
          created_at?: string
          delayed_until?: string | null
          edited_at?: string | null
          expire_after_read_seconds?: number | null
          expires_at?: string | null
          forward_count?: number
          forwarded_from?: string | null
          id?: string
          is_exclusive?: boolean
          is_forwarded?: boolean
          is_important?: boolean
          is_secret?: boolean
          is_system?: boolean
          media_name?: string | null
          media_type?: string | null
          media_url?: string | null
          parent_thread_id?: string | null
          reply_to_id?: string | null
          sender_id?: string | null
          subtype?: string | null
          thread_count?: number
          thread_root_id?: string | null
          view_once?: boolean
          view_once_opens?: number
        }
        Update: {
          alt_text?: string | null
          bookmarked?: boolean
          client_metadata?: Json | null
          content?: string | null
          conversation_id?: string
          created_at?: string
          delayed_until?: string | null
          edited_at?: string | null
          expire_after_read_seconds?: number | null
          expires_at?: string | null
          forward_count?: number
          forwarded_from?: string | null
          id?: string
          is_exclusive?: boolean
          is_forwarded?: boolean
          is_important?: boolean
          is_secret?: boolean
          is_system?: boolean
          media_name?: string | null
          media_type?: string | null
          media_url?: string | null
          parent_thread_id?: string | null
          reply_to_id?: string | null
          sender_id?: string | null
          subtype?: string | null
          thread_count?: number
          thread_root_id?: string | null
          view_once?: boolean
          view_once_opens?: number
        }
        Relationships: [
          {
            foreignKeyName: "messages_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "messages_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "messages_parent_thread_id_fkey"
            columns: ["parent_thread_id"]
            referencedRelation: "message_threads"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "messages_reply_to_id_fkey"
            columns: ["reply_to_id"]
            referencedRelation: "messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "messages_reply_to_id_fkey"
            columns: ["reply_to_id"]
            referencedRelation: "shown_messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "messages_sender_id_fkey"
            columns: ["sender_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      mfa_recovery_codes: {
        Row: {
          created_at: string
          id: string
          used_at: string | null
          user_id: string
        }
        Insert: {
          code_hash: string
          created_at?: string
          id?: string
          tried_at?: string | null
          used_at?: string | null
          user_id: string
          wrong_tries?: number
        }
        Update: {
          code_hash?: string
          created_at?: string
          id?: string
          tried_at?: string | null
          used_at?: string | null
          user_id?: string
          wrong_tries?: number
        }
        Relationships: [
          {
            foreignKeyName: "mfa_recovery_codes_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      mood_logs: {
        Row: {
          id: string
          intensity: number
          logged_at: string
          mood: string
          note: string | null
          user_id: string
        }
        Insert: {
          id?: string
          intensity: number
          logged_at?: string
          mood: string
          note?: string | null
          user_id?: string
        }
        Update: {
          id?: string
          intensity?: number
          logged_at?: string
          mood?: string
          note?: string | null
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "mood_logs_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      named_files: {
        Row: {
          changed_at: string
          name: string
          uses: number
        }
        Insert: {
          changed_at?: string
          name: string
          uses: number
        }
        Update: {
          changed_at?: string
          name?: string
          uses?: number
        }
        Relationships: []
      }
      nearby_areas: {
        Row: {
          lat: number
          lng: number
          updated_at: string
          user_id: string
        }
        Insert: {
          lat: number
          lng: number
          updated_at?: string
          user_id: string
        }
        Update: {
          lat?: number
          lng?: number
          updated_at?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "nearby_areas_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      newsletter_issues: {
        Row: {
          body_md: string
          cover_url: string | null
          created_at: string
          id: string
          is_premium: boolean
          newsletter_id: string
          published_at: string | null
          title: string
          updated_at: string
          issue_clap_total: number | null
          issue_opening: string | null
        }
        Insert: {
          body_md: string
          cover_url?: string | null
          created_at?: string
          id?: string
          is_premium?: boolean
          newsletter_id: string
          published_at?: string | null
          title: string
          updated_at?: string
        }
        Update: {
          body_md?: string
          cover_url?: string | null
          created_at?: string
          id?: string
          is_premium?: boolean
          newsletter_id?: string
          published_at?: string | null
          title?: string
          updated_at?: string
        }
        Relationships: [
          {
            foreignKeyName: "newsletter_issues_newsletter_id_fkey"
            columns: ["newsletter_id"]
            referencedRelation: "newsletters"
            referencedColumns: ["id"]
          },
        ]
      }
      newsletter_subscriptions: {
        Row: {
          newsletter_id: string
          seen_at: string
          subscribed_at: string
          user_id: string
        }
        Insert: {
          newsletter_id: string
          seen_at?: string
          subscribed_at?: string
          user_id?: string
        }
        Update: {
          newsletter_id?: string
          seen_at?: string
          subscribed_at?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "newsletter_subscriptions_newsletter_id_fkey"
            columns: ["newsletter_id"]
            referencedRelation: "newsletters"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "newsletter_subscriptions_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      newsletters: {
        Row: {
          author_id: string
          cover_url: string | null
          created_at: string
          description: string | null
          id: string
          title: string
          newsletter_issue_count: number | null
          newsletter_subscriber_count: number | null
        }
        Insert: {
          author_id?: string
          cover_url?: string | null
          created_at?: string
          description?: string | null
          id?: string
          title: string
        }
        Update: {
          author_id?: string
          cover_url?: string | null
          created_at?: string
          description?: string | null
          id?: string
          title?: string
        }
        Relationships: [
          {
            foreignKeyName: "newsletters_author_id_fkey"
            columns: ["author_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      notebook_pages: {
        Row: {
          content: NonNullable<Json>
          id: string
          ordering: number
          parent_id: string | null
          title: string
          updated_at: string
          user_id: string
        }
        Insert: {
          content?: NonNullable<Json>
          id?: string
          ordering?: number
          parent_id?: string | null
          title: string
          updated_at?: string
          user_id?: string
        }
        Update: {
          content?: NonNullable<Json>
          id?: string
          ordering?: number
          parent_id?: string | null
          title?: string
          updated_at?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "notebook_pages_parent_id_user_id_fkey"
            columns: ["parent_id", "user_id"]
            referencedRelation: "notebook_pages"
            referencedColumns: ["id", "user_id"]
          },
          {
            foreignKeyName: "notebook_pages_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      notif_prefs: {
        Row: {
          activity: boolean
          email: boolean
          live: boolean
          marketing: boolean
          nudges: boolean
          quiet_end: number | null
          quiet_start: number | null
          updated_at: string
          user_id: string
        }
        Insert: {
          activity?: boolean
          email?: boolean
          live?: boolean
          marketing?: boolean
          nudges?: boolean
          quiet_end?: number | null
          quiet_start?: number | null
          updated_at?: string
          user_id: string
        }
        Update: {
          activity?: boolean
          email?: boolean
          live?: boolean
          marketing?: boolean
          nudges?: boolean
          quiet_end?: number | null
          quiet_start?: number | null
          updated_at?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "notif_prefs_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      notification_log: {
        Row: {
          actor_id: string | null
          body: string | null
          conversation_id: string | null
          created_at: string
          delivered: boolean | null
          device_id: string | null
          error: string | null
          id: string
          kind: string
          message_id: string | null
          title: string | null
          user_id: string
        }
        Insert: {
          actor_id?: string | null
          body?: string | null
          conversation_id?: string | null
          created_at?: string
          delivered?: boolean | null
          device_id?: string | null
          error?: string | null
          id?: string
          kind: string
          message_id?: string | null
          title?: string | null
          user_id: string
        }
        Update: {
          actor_id?: string | null
          body?: string | null
          conversation_id?: string | null
          created_at?: string
          delivered?: boolean | null
          device_id?: string | null
          error?: string | null
          id?: string
          kind?: string
          message_id?: string | null
          title?: string | null
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "notification_log_actor_id_fkey"
            columns: ["actor_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "notification_log_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      now_playing: {
        Row: {
          artist: string | null
          title: string | null
          track_url: string | null
          updated_at: string
          user_id: string
          visible: boolean
        }
        Insert: {
          artist?: string | null
          title?: string | null
          track_url?: string | null
          updated_at?: string
          user_id?: string
          visible?: boolean
        }
        Update: {
          artist?: string | null
          title?: string | null
          track_url?: string | null
          updated_at?: string
          user_id?: string
          visible?: boolean
        }
        Relationships: [
          {
            foreignKeyName: "now_playing_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      ooo_messages: {
        Row: {
          auto_reply: string | null
          created_at: string
          enabled: boolean
          ends_at: string
          id: string
          starts_at: string
          user_id: string
        }
        Insert: {
          auto_reply?: string | null
          created_at?: string
          enabled?: boolean
          ends_at: string
          id?: string
          starts_at: string
          user_id: string
        }
        Update: {
          auto_reply?: string | null
          created_at?: string
          enabled?: boolean
          ends_at?: string
          id?: string
          starts_at?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "ooo_messages_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      order_items: {
        Row: {
          id: string
          order_id: string
          product_id: string | null
        }
        Insert: {
          id?: string
          order_id: string
          product_id?: string | null
        }
        Update: {
          id?: string
          order_id?: string
          product_id?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "order_items_order_id_fkey"
            columns: ["order_id"]
            referencedRelation: "orders"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "order_items_product_id_fkey"
            columns: ["product_id"]
            referencedRelation: "product_listings"
            referencedColumns: ["id"]
          },
        ]
      }
      orders: {
        Row: {
          buyer_id: string
          currency: string
          id: string
          placed_at: string
          status: string
          total: number
        }
        Insert: {
          buyer_id: string
          currency: string
          id?: string
          placed_at?: string
          status?: string
          total: number
        }
        Update: {
          buyer_id?: string
          currency?: string
          id?: string
          placed_at?: string
          status?: string
          total?: number
        }
        Relationships: [
          {
            foreignKeyName: "orders_buyer_id_fkey"
            columns: ["buyer_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      org_audit_log: {
        Row: {
          action: string
          actor_id: string | null
          created_at: string
          id: string
          metadata: Json | null
          org_id: string
          target: string | null
        }
        Insert: {
          action: string
          actor_id?: string | null
          created_at?: string
          id?: string
          metadata?: Json | null
          org_id: string
          target?: string | null
        }
        Update: {
          action?: string
          actor_id?: string | null
          created_at?: string
          id?: string
          metadata?: Json | null
          org_id?: string
          target?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "org_audit_log_actor_id_fkey"
            columns: ["actor_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "org_audit_log_org_id_fkey"
            columns: ["org_id"]
            referencedRelation: "my_organizations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "org_audit_log_org_id_fkey"
            columns: ["org_id"]
            referencedRelation: "organizations"
            referencedColumns: ["id"]
          },
        ]
      }
      org_members: {
        Row: {
          invited_by: string | null
          joined_at: string
          org_id: string
          role: string
          status: string
          user_id: string
        }
        Insert: {
          invited_by?: string | null
          joined_at?: string
          org_id: string
          role?: string
          status?: string
          user_id: string
        }
        Update: {
          invited_by?: string | null
          joined_at?: string
          org_id?: string
          role?: string
          status?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "org_members_invited_by_fkey"
            columns: ["invited_by"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "org_members_org_id_fkey"
            columns: ["org_id"]
            referencedRelation: "my_organizations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "org_members_org_id_fkey"
            columns: ["org_id"]
            referencedRelation: "organizations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "org_members_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      organizations: {
        Row: {
          created_at: string
          description: string | null
          id: string
          logo_url: string | null
          name: string
          owner_id: string
          slug: string | null
        }
        Insert: {
          created_at?: string
          description?: string | null
          id?: string
          logo_url?: string | null
          name: string
          owner_id?: string
          slug?: string | null
        }
        Update: {
          created_at?: string
          description?: string | null
          id?: string
          logo_url?: string | null
          name?: string
          owner_id?: string
          slug?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "organizations_owner_id_fkey"
            columns: ["owner_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      packing_list_items: {
        Row: {
          category: string | null
          id: string
          item: string
          packed: boolean
          trip_id: string
          user_id: string | null
        }
        Insert: {
          category?: string | null
          id?: string
          item: string
          packed?: boolean
          trip_id: string
          user_id?: string | null
        }
        Update: {
          category?: string | null
          id?: string
          item?: string
          packed?: boolean
          trip_id?: string
          user_id?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "packing_list_items_trip_id_fkey"
            columns: ["trip_id"]
            referencedRelation: "trips"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "packing_list_items_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      paid_posts: {
        Row: {
          body: string | null
          media_name: string | null
          media_type: string | null
          media_url: string | null
          message_id: string
          price: number
        }
        Insert: {
          body?: string | null
          media_name?: string | null
          media_type?: string | null
          media_url?: string | null
          message_id: string
          price: number
        }
        Update: {
          body?: string | null
          media_name?: string | null
          media_type?: string | null
          media_url?: string | null
          message_id?: string
          price?: number
        }
        Relationships: [
          {
            foreignKeyName: "paid_posts_message_id_fkey"
            columns: ["message_id"]
            referencedRelation: "messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "paid_posts_message_id_fkey"
            columns: ["message_id"]
            referencedRelation: "shown_messages"
            referencedColumns: ["id"]
          },
        ]
      }
      pet_profiles: {
        Row: {
          id: string
          member_id: string
          species: string | null
        }
        Insert: {
          id?: string
          member_id: string
          species?: string | null
        }
        Update: {
          id?: string
          member_id?: string
          species?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "pet_profiles_member_id_fkey"
            columns: ["member_id"]
            referencedRelation: "household_members"
            referencedColumns: ["id"]
          },
        ]
      }
      pinned_messages: {
        Row: {
          conversation_id: string
          message_id: string
          pinned_at: string
        }
        Insert: {
          conversation_id: string
          message_id: string
          pinned_at?: string
        }
        Update: {
          conversation_id?: string
          message_id?: string
          pinned_at?: string
        }
        Relationships: [
          {
            foreignKeyName: "pinned_messages_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "pinned_messages_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "pinned_messages_message_id_fkey"
            columns: ["message_id"]
            referencedRelation: "messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "pinned_messages_message_id_fkey"
            columns: ["message_id"]
            referencedRelation: "shown_messages"
            referencedColumns: ["id"]
          },
        ]
      }
      places: {
        Row: {
          address: string | null
          created_at: string
          emoji: string | null
          id: string
          kind: string
          latitude: number | null
          longitude: number | null
          name: string
          notes: string | null
          user_id: string
        }
        Insert: {
          address?: string | null
          created_at?: string
          emoji?: string | null
          id?: string
          kind?: string
          latitude?: number | null
          longitude?: number | null
          name: string
          notes?: string | null
          user_id?: string
        }
        Update: {
          address?: string | null
          created_at?: string
          emoji?: string | null
          id?: string
          kind?: string
          latitude?: number | null
          longitude?: number | null
          name?: string
          notes?: string | null
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "places_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      playlist_tracks: {
        Row: {
          added_at: string
          artist: string | null
          duration_s: number | null
          id: string
          kind: string
          playlist_id: string
          position: number
          title: string
          track_url: string
        }
        Insert: {
          added_at?: string
          artist?: string | null
          duration_s?: number | null
          id?: string
          kind?: string
          playlist_id: string
          position?: number
          title: string
          track_url: string
        }
        Update: {
          added_at?: string
          artist?: string | null
          duration_s?: number | null
          id?: string
          kind?: string
          playlist_id?: string
          position?: number
          title?: string
          track_url?: string
        }
        Relationships: [
          {
            foreignKeyName: "playlist_tracks_playlist_id_fkey"
            columns: ["playlist_id"]
            referencedRelation: "playlists"
            referencedColumns: ["id"]
          },
        ]
      }
      playlists: {
        Row: {
          cover_url: string | null
          created_at: string
          description: string | null
          id: string
          is_public: boolean
          name: string
          owner_id: string
        }
        Insert: {
          cover_url?: string | null
          created_at?: string
          description?: string | null
          id?: string
          is_public?: boolean
          name: string
          owner_id?: string
        }
        Update: {
          cover_url?: string | null
          created_at?: string
          description?: string | null
          id?: string
          is_public?: boolean
          name?: string
          owner_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "playlists_owner_id_fkey"
            columns: ["owner_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      poll_options: {
        Row: {
          added_by: string | null
          id: string
          poll_id: string
          position: number
          text: string
        }
        Insert: {
          added_by?: string | null
          id?: string
          poll_id: string
          position: number
          text: string
        }
        Update: {
          added_by?: string | null
          id?: string
          poll_id?: string
          position?: number
          text?: string
        }
        Relationships: [
          {
            foreignKeyName: "poll_options_added_by_fkey"
            columns: ["added_by"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "poll_options_poll_id_fkey"
            columns: ["poll_id"]
            referencedRelation: "polls"
            referencedColumns: ["id"]
          },
        ]
      }
      poll_votes: {
        Row: {
          id: number
          option_id: string
          poll_id: string
          user_id: string
          voted_at: string
        }
        Insert: {
          id?: never
          option_id: string
          poll_id: string
          user_id: string
          voted_at?: string
        }
        Update: {
          id?: never
          option_id?: string
          poll_id?: string
          user_id?: string
          voted_at?: string
        }
        Relationships: [
          {
            foreignKeyName: "poll_votes_option_id_fkey"
            columns: ["option_id"]
            referencedRelation: "poll_options"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "poll_votes_poll_id_fkey"
            columns: ["poll_id"]
            referencedRelation: "polls"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "poll_votes_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      polls: {
        Row: {
          allow_add_options: boolean
          allow_multi: boolean
          allow_revote: boolean
          closed_at: string | null
          closes_at: string | null
          conversation_id: string
          creator_id: string
          hide_results: boolean
          id: string
          is_anonymous: boolean
          is_quiz: boolean
          message_id: string
          question: string
          updated_at: string
          is_poll_closed: boolean | null
          poll_view: Json | null
        }
        Insert: {
          allow_add_options?: boolean
          allow_multi?: boolean
          allow_revote?: boolean
          closed_at?: string | null
          closes_at?: string | null
          conversation_id: string
          correct_option_id?: string | null
          creator_id: string
          explanation?: string | null
          hide_results?: boolean
          id?: string
          is_anonymous?: boolean
          is_quiz?: boolean
          message_id: string
          question: string
          updated_at?: string
        }
        Update: {
          allow_add_options?: boolean
          allow_multi?: boolean
          allow_revote?: boolean
          closed_at?: string | null
          closes_at?: string | null
          conversation_id?: string
          correct_option_id?: string | null
          creator_id?: string
          explanation?: string | null
          hide_results?: boolean
          id?: string
          is_anonymous?: boolean
          is_quiz?: boolean
          message_id?: string
          question?: string
          updated_at?: string
        }
        Relationships: [
          {
            foreignKeyName: "polls_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "polls_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "polls_creator_id_fkey"
            columns: ["creator_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "polls_message_id_fkey"
            columns: ["message_id"]
            referencedRelation: "messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "polls_message_id_fkey"
            columns: ["message_id"]
            referencedRelation: "shown_messages"
            referencedColumns: ["id"]
          },
        ]
      }
      post_bookmarks: {
        Row: {
          bookmarked_at: string
          issue_id: string
          user_id: string
        }
        Insert: {
          bookmarked_at?: string
          issue_id: string
          user_id?: string
        }
        Update: {
          bookmarked_at?: string
          issue_id?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "post_bookmarks_issue_id_fkey"
            columns: ["issue_id"]
            referencedRelation: "newsletter_issues"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "post_bookmarks_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      post_claps: {
        Row: {
          count: number
          issue_id: string
          user_id: string
        }
        Insert: {
          count?: number
          issue_id: string
          user_id: string
        }
        Update: {
          count?: number
          issue_id?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "post_claps_issue_id_fkey"
            columns: ["issue_id"]
            referencedRelation: "newsletter_issues"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "post_claps_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      post_unlocks: {
        Row: {
          id: string
          message_id: string
          paid_coins: number
          unlocked_at: string
          user_id: string
        }
        Insert: {
          id?: string
          message_id: string
          paid_coins: number
          unlocked_at?: string
          user_id: string
        }
        Update: {
          id?: string
          message_id?: string
          paid_coins?: number
          unlocked_at?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "post_unlocks_message_id_fkey"
            columns: ["message_id"]
            referencedRelation: "messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "post_unlocks_message_id_fkey"
            columns: ["message_id"]
            referencedRelation: "shown_messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "post_unlocks_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      product_categories: {
        Row: {
          id: string
          name: string
          position: number
        }
        Insert: {
          id?: string
          name: string
          position: number
        }
        Update: {
          id?: string
          name?: string
          position?: number
        }
        Relationships: []
      }
      product_listings: {
        Row: {
          category_id: string | null
          condition: string | null
          created_at: string
          currency: string
          description: string | null
          id: string
          image_urls: string[]
          is_active: boolean
          location: string | null
          price: number
          seller_id: string
          sold_at: string | null
          title: string
          updated_at: string
        }
        Insert: {
          category_id?: string | null
          condition?: string | null
          created_at?: string
          currency: string
          description?: string | null
          id?: string
          image_urls?: string[]
          is_active?: boolean
          location?: string | null
          price: number
          seller_id: string
          sold_at?: string | null
          title: string
          updated_at?: string
        }
        Update: {
          category_id?: string | null
          condition?: string | null
          created_at?: string
          currency?: string
          description?: string | null
          id?: string
          image_urls?: string[]
          is_active?: boolean
          location?: string | null
          price?: number
          seller_id?: string
          sold_at?: string | null
          title?: string
          updated_at?: string
        }
        Relationships: [
          {
            foreignKeyName: "product_listings_category_id_fkey"
            columns: ["category_id"]
            referencedRelation: "product_categories"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "product_listings_seller_id_fkey"
            columns: ["seller_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      product_reviews: {
        Row: {
          body: string | null
          created_at: string
          id: string
          product_id: string
          rating: number
          reviewer_id: string
        }
        Insert: {
          body?: string | null
          created_at?: string
          id?: string
          product_id: string
          rating: number
          reviewer_id: string
        }
        Update: {
          body?: string | null
          created_at?: string
          id?: string
          product_id?: string
          rating?: number
          reviewer_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "product_reviews_product_id_fkey"
            columns: ["product_id"]
            referencedRelation: "product_listings"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "product_reviews_reviewer_id_fkey"
            columns: ["reviewer_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      profile_boosts: {
        Row: {
          ends_at: string
          last_purchase: string | null
          user_id: string
        }
        Insert: {
          ends_at: string
          last_purchase?: string | null
          user_id: string
        }
        Update: {
          ends_at?: string
          last_purchase?: string | null
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "profile_boosts_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      profile_likes: {
        Row: {
          created_at: string
          liker_id: string
          user_id: string
        }
        Insert: {
          created_at?: string
          liker_id: string
          user_id: string
        }
        Update: {
          created_at?: string
          liker_id?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "profile_likes_liker_id_fkey"
            columns: ["liker_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "profile_likes_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      project_members: {
        Row: {
          joined_at: string
          project_id: string
          role: string
          user_id: string
        }
        Insert: {
          joined_at?: string
          project_id: string
          role?: string
          user_id: string
        }
        Update: {
          joined_at?: string
          project_id?: string
          role?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "project_members_project_id_fkey"
            columns: ["project_id"]
            referencedRelation: "projects"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "project_members_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      project_tasks: {
        Row: {
          assignee_id: string | null
          column_id: string | null
          created_at: string
          created_by: string | null
          description: string | null
          done_at: string | null
          due_at: string | null
          id: string
          position: number
          project_id: string
          title: string
        }
        Insert: {
          assignee_id?: string | null
          column_id?: string | null
          created_at?: string
          created_by?: string | null
          description?: string | null
          done_at?: string | null
          due_at?: string | null
          id?: string
          position?: number
          project_id: string
          title: string
        }
        Update: {
          assignee_id?: string | null
          column_id?: string | null
          created_at?: string
          created_by?: string | null
          description?: string | null
          done_at?: string | null
          due_at?: string | null
          id?: string
          position?: number
          project_id?: string
          title?: string
        }
        Relationships: [
          {
            foreignKeyName: "project_tasks_assignee_id_fkey"
            columns: ["assignee_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "project_tasks_column_id_fkey"
            columns: ["column_id"]
            referencedRelation: "kanban_columns"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "project_tasks_created_by_fkey"
            columns: ["created_by"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "project_tasks_project_id_fkey"
            columns: ["project_id"]
            referencedRelation: "projects"
            referencedColumns: ["id"]
          },
        ]
      }
      projects: {
        Row: {
          archived_at: string | null
          color: string | null
          conversation_id: string | null
          created_at: string
          description: string | null
          id: string
          name: string
          owner_id: string
        }
        Insert: {
          archived_at?: string | null
          color?: string | null
          conversation_id?: string | null
          created_at?: string
          description?: string | null
          id?: string
          name: string
          owner_id?: string
        }
        Update: {
          archived_at?: string | null
          color?: string | null
          conversation_id?: string | null
          created_at?: string
          description?: string | null
          id?: string
          name?: string
          owner_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "projects_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "projects_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "projects_owner_id_fkey"
            columns: ["owner_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      push_tokens: {
        Row: {
          created_at: string
          token: string
          user_id: string
        }
        Insert: {
          created_at?: string
          token: string
          user_id: string
        }
        Update: {
          created_at?: string
          token?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "push_tokens_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      pushes: {
        Row: {
          created_at: string
          id: number
          message_id: string | null
          note: Json | null
          user_id: string | null
        }
        Insert: {
          created_at?: string
          id?: never
          message_id?: string | null
          note?: Json | null
          user_id?: string | null
        }
        Update: {
          created_at?: string
          id?: never
          message_id?: string | null
          note?: Json | null
          user_id?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "pushes_message_id_fkey"
            columns: ["message_id"]
            referencedRelation: "messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "pushes_message_id_fkey"
            columns: ["message_id"]
            referencedRelation: "shown_messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "pushes_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      quiz_attempts: {
        Row: {
          created_at: string
          id: string
          quiz_id: string
          score: number
          user_id: string
        }
        Insert: {
          created_at?: string
          id?: string
          quiz_id: string
          score: number
          user_id: string
        }
        Update: {
          created_at?: string
          id?: string
          quiz_id?: string
          score?: number
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "quiz_attempts_quiz_id_fkey"
            columns: ["quiz_id"]
            referencedRelation: "quizzes"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "quiz_attempts_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      quiz_questions: {
        Row: {
          correct_idx: number
          id: string
          options: string[]
          position: number
          prompt: string
          quiz_id: string
        }
        Insert: {
          correct_idx: number
          id?: string
          options: string[]
          position: number
          prompt: string
          quiz_id: string
        }
        Update: {
          correct_idx?: number
          id?: string
          options?: string[]
          position?: number
          prompt?: string
          quiz_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "quiz_questions_quiz_id_fkey"
            columns: ["quiz_id"]
            referencedRelation: "quizzes"
            referencedColumns: ["id"]
          },
        ]
      }
      quizzes: {
        Row: {
          course_id: string
          id: string
          pass_score: number
          title: string
        }
        Insert: {
          course_id: string
          id?: string
          pass_score?: number
          title: string
        }
        Update: {
          course_id?: string
          id?: string
          pass_score?: number
          title?: string
        }
        Relationships: [
          {
            foreignKeyName: "quizzes_course_id_fkey"
            columns: ["course_id"]
            referencedRelation: "courses"
            referencedColumns: ["id"]
          },
        ]
      }
      reactions: {
        Row: {
          conversation_id: string | null
          created_at: string
          emoji: string
          id: string
          is_super: boolean
          message_id: string
          user_id: string
        }
        Insert: {
          author_id?: string | null
          conversation_id?: string | null
          created_at?: string
          emoji: string
          id?: string
          is_super?: boolean
          message_id: string
          user_id?: string
        }
        Update: {
          author_id?: string | null
          conversation_id?: string | null
          created_at?: string
          emoji?: string
          id?: string
          is_super?: boolean
          message_id?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "reactions_message_id_fkey"
            columns: ["message_id"]
            referencedRelation: "messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "reactions_message_id_fkey"
            columns: ["message_id"]
            referencedRelation: "shown_messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "reactions_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      recipe_ingredients: {
        Row: {
          id: string
          name: string
          notes: string | null
          ordering: number
          quantity: string | null
          recipe_id: string
          unit: string | null
        }
        Insert: {
          id?: string
          name: string
          notes?: string | null
          ordering: number
          quantity?: string | null
          recipe_id: string
          unit?: string | null
        }
        Update: {
          id?: string
          name?: string
          notes?: string | null
          ordering?: number
          quantity?: string | null
          recipe_id?: string
          unit?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "recipe_ingredients_recipe_id_fkey"
            columns: ["recipe_id"]
            referencedRelation: "recipes"
            referencedColumns: ["id"]
          },
        ]
      }
      recipe_steps: {
        Row: {
          duration_sec: number | null
          id: string
          image_url: string | null
          instruction: string
          recipe_id: string
          step_number: number
        }
        Insert: {
          duration_sec?: number | null
          id?: string
          image_url?: string | null
          instruction: string
          recipe_id: string
          step_number: number
        }
        Update: {
          duration_sec?: number | null
          id?: string
          image_url?: string | null
          instruction?: string
          recipe_id?: string
          step_number?: number
        }
        Relationships: [
          {
            foreignKeyName: "recipe_steps_recipe_id_fkey"
            columns: ["recipe_id"]
            referencedRelation: "recipes"
            referencedColumns: ["id"]
          },
        ]
      }
      recipes: {
        Row: {
          cook_time_min: number | null
          cover_url: string | null
          created_at: string
          cuisine: string | null
          description: string | null
          id: string
          is_public: boolean
          owner_id: string
          prep_time_min: number | null
          servings: number | null
          title: string
        }
        Insert: {
          cook_time_min?: number | null
          cover_url?: string | null
          created_at?: string
          cuisine?: string | null
          description?: string | null
          id?: string
          is_public?: boolean
          owner_id?: string
          prep_time_min?: number | null
          servings?: number | null
          title: string
        }
        Update: {
          cook_time_min?: number | null
          cover_url?: string | null
          created_at?: string
          cuisine?: string | null
          description?: string | null
          id?: string
          is_public?: boolean
          owner_id?: string
          prep_time_min?: number | null
          servings?: number | null
          title?: string
        }
        Relationships: [
          {
            foreignKeyName: "recipes_owner_id_fkey"
            columns: ["owner_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      recurring_reminders: {
        Row: {
          anchor_at: string | null
          created_at: string
          enabled: boolean
          id: string
          last_fired_at: string | null
          next_fire_at: string | null
          rrule: string
          title: string
          tz: string
          user_id: string
          next_fire: string | null
        }
        Insert: {
          anchor_at?: string | null
          created_at?: string
          enabled?: boolean
          id?: string
          last_fired_at?: string | null
          next_fire_at?: string | null
          rrule: string
          title: string
          tz?: string
          user_id?: string
        }
        Update: {
          anchor_at?: string | null
          created_at?: string
          enabled?: boolean
          id?: string
          last_fired_at?: string | null
          next_fire_at?: string | null
          rrule?: string
          title?: string
          tz?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "recurring_reminders_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      reports: {
        Row: {
          category: string
          conversation_id: string | null
          created_at: string
          excerpt: string | null
          id: string
          reason: string | null
          reporter_id: string
          reviewed_at: string | null
          status: string
          target_message_id: string | null
          target_user_id: string | null
        }
        Insert: {
          category: string
          conversation_id?: string | null
          created_at?: string
          excerpt?: string | null
          id?: string
          reason?: string | null
          reporter_id: string
          reviewed_at?: string | null
          reviewer_id?: string | null
          status?: string
          target_message_id?: string | null
          target_user_id?: string | null
        }
        Update: {
          category?: string
          conversation_id?: string | null
          created_at?: string
          excerpt?: string | null
          id?: string
          reason?: string | null
          reporter_id?: string
          reviewed_at?: string | null
          reviewer_id?: string | null
          status?: string
          target_message_id?: string | null
          target_user_id?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "reports_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "reports_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "reports_reporter_id_fkey"
            columns: ["reporter_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "reports_reviewer_id_fkey"
            columns: ["reviewer_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "reports_target_message_id_fkey"
            columns: ["target_message_id"]
            referencedRelation: "messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "reports_target_message_id_fkey"
            columns: ["target_message_id"]
            referencedRelation: "shown_messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "reports_target_user_id_fkey"
            columns: ["target_user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      saved_external_urls: {
        Row: {
          created_at: string
          id: string
          notes: string | null
          tags: string[]
          title: string | null
          url: string
          user_id: string
        }
        Insert: {
          created_at?: string
          id?: string
          notes?: string | null
          tags?: string[]
          title?: string | null
          url: string
          user_id?: string
        }
        Update: {
          created_at?: string
          id?: string
          notes?: string | null
          tags?: string[]
          title?: string | null
          url?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "saved_external_urls_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      saved_for_later: {
        Row: {
          product_id: string
          saved_at: string
          user_id: string
        }
        Insert: {
          product_id: string
          saved_at?: string
          user_id: string
        }
        Update: {
          product_id?: string
          saved_at?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "saved_for_later_product_id_fkey"
            columns: ["product_id"]
            referencedRelation: "product_listings"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "saved_for_later_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      saved_replies: {
        Row: {
          content: string
          created_at: string
          id: string
          shortcut: string
          updated_at: string
          use_count: number
          user_id: string
        }
        Insert: {
          content: string
          created_at?: string
          id?: string
          shortcut: string
          updated_at?: string
          use_count?: number
          user_id?: string
        }
        Update: {
          content?: string
          created_at?: string
          id?: string
          shortcut?: string
          updated_at?: string
          use_count?: number
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "saved_replies_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      saved_searches: {
        Row: {
          created_at: string
          filters: NonNullable<Json>
          id: string
          name: string
          pinned: boolean
          query: string
          user_id: string
        }
        Insert: {
          created_at?: string
          filters?: NonNullable<Json>
          id?: string
          name: string
          pinned?: boolean
          query: string
          user_id: string
        }
        Update: {
          created_at?: string
          filters?: NonNullable<Json>
          id?: string
          name?: string
          pinned?: boolean
          query?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "saved_searches_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      scheduled_jobs: {
        Row: {
          every: string
          name: string
          position: number
        }
        Insert: {
          every: string
          name: string
          position?: never
        }
        Update: {
          every?: string
          name?: string
          position?: never
        }
        Relationships: []
      }
      scheduled_messages: {
        Row: {
          content: string | null
          conversation_id: string
          hold_reason: string | null
          id: string
          media_name: string | null
          media_type: string | null
          media_url: string | null
          repeat: string | null
          repeat_anchor: string | null
          repeat_tz: string | null
          reply_to_id: string | null
          scheduled_for: string
          sender_id: string
        }
        Insert: {
          content?: string | null
          conversation_id: string
          hold_reason?: string | null
          id?: string
          media_name?: string | null
          media_type?: string | null
          media_url?: string | null
          repeat?: string | null
          repeat_anchor?: string | null
          repeat_tz?: string | null
          reply_to_id?: string | null
          scheduled_for: string
          sender_id?: string
        }
        Update: {
          content?: string | null
          conversation_id?: string
          hold_reason?: string | null
          id?: string
          media_name?: string | null
          media_type?: string | null
          media_url?: string | null
          repeat?: string | null
          repeat_anchor?: string | null
          repeat_tz?: string | null
          reply_to_id?: string | null
          scheduled_for?: string
          sender_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "scheduled_messages_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "scheduled_messages_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "scheduled_messages_reply_to_id_fkey"
            columns: ["reply_to_id"]
            referencedRelation: "messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "scheduled_messages_reply_to_id_fkey"
            columns: ["reply_to_id"]
            referencedRelation: "shown_messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "scheduled_messages_sender_id_fkey"
            columns: ["sender_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      scheduled_voice_chats: {
        Row: {
          conversation_id: string
          created_at: string
          created_by: string | null
          id: string
          starts_at: string
          title: string | null
        }
        Insert: {
          conversation_id: string
          created_at?: string
          created_by?: string | null
          id?: string
          starts_at: string
          title?: string | null
        }
        Update: {
          conversation_id?: string
          created_at?: string
          created_by?: string | null
          id?: string
          starts_at?: string
          title?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "scheduled_voice_chats_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "scheduled_voice_chats_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "scheduled_voice_chats_created_by_fkey"
            columns: ["created_by"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      search_history: {
        Row: {
          created_at: string
          id: string
          query: string
          result_count: number | null
          user_id: string
        }
        Insert: {
          created_at?: string
          id?: string
          query: string
          result_count?: number | null
          user_id: string
        }
        Update: {
          created_at?: string
          id?: string
          query?: string
          result_count?: number | null
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "search_history_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      selective_backup_rules: {
        Row: {
          conversation_id: string
          include: boolean
          user_id: string
        }
        Insert: {
          conversation_id: string
          include?: boolean
          user_id: string
        }
        Update: {
          conversation_id?: string
          include?: boolean
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "selective_backup_rules_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "selective_backup_rules_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "selective_backup_rules_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      settings_changes: {
        Row: {
          changed_at: string
          user_id: string
        }
        Insert: {
          changed_at?: string
          user_id: string
        }
        Update: {
          changed_at?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "settings_changes_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      shared_whiteboards: {
        Row: {
          document_id: string
          id: string
          owner_id: string | null
          title: string
        }
        Insert: {
          document_id: string
          id?: string
          owner_id?: string | null
          title?: string
        }
        Update: {
          document_id?: string
          id?: string
          owner_id?: string | null
          title?: string
        }
        Relationships: [
          {
            foreignKeyName: "shared_whiteboards_document_id_fkey"
            columns: ["document_id"]
            referencedRelation: "live_documents"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "shared_whiteboards_owner_id_fkey"
            columns: ["owner_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      shopping_list_items: {
        Row: {
          added_at: string
          added_by: string | null
          category: string | null
          checked: boolean
          id: string
          list_id: string
          name: string
          quantity: string | null
        }
        Insert: {
          added_at?: string
          added_by?: string | null
          category?: string | null
          checked?: boolean
          id?: string
          list_id: string
          name: string
          quantity?: string | null
        }
        Update: {
          added_at?: string
          added_by?: string | null
          category?: string | null
          checked?: boolean
          id?: string
          list_id?: string
          name?: string
          quantity?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "shopping_list_items_added_by_fkey"
            columns: ["added_by"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "shopping_list_items_list_id_fkey"
            columns: ["list_id"]
            referencedRelation: "shopping_lists"
            referencedColumns: ["id"]
          },
        ]
      }
      shopping_lists: {
        Row: {
          created_at: string
          id: string
          owner_id: string
          shared_with: string[]
          title: string
        }
        Insert: {
          created_at?: string
          id?: string
          owner_id?: string
          shared_with?: string[]
          title?: string
        }
        Update: {
          created_at?: string
          id?: string
          owner_id?: string
          shared_with?: string[]
          title?: string
        }
        Relationships: [
          {
            foreignKeyName: "shopping_lists_owner_id_fkey"
            columns: ["owner_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      sleep_logs: {
        Row: {
          bedtime: string | null
          duration_min: number | null
          quality: number | null
          sleep_date: string
          user_id: string
          wake_time: string | null
        }
        Insert: {
          bedtime?: string | null
          duration_min?: number | null
          quality?: number | null
          sleep_date: string
          user_id?: string
          wake_time?: string | null
        }
        Update: {
          bedtime?: string | null
          duration_min?: number | null
          quality?: number | null
          sleep_date?: string
          user_id?: string
          wake_time?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "sleep_logs_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      snooze_records: {
        Row: {
          created_at: string
          id: string
          resource_id: string | null
          resource_kind: string
          snoozed_until: string
          user_id: string
        }
        Insert: {
          created_at?: string
          id?: string
          resource_id?: string | null
          resource_kind: string
          snoozed_until: string
          user_id?: string
        }
        Update: {
          created_at?: string
          id?: string
          resource_id?: string | null
          resource_kind?: string
          snoozed_until?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "snooze_records_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      starred_messages: {
        Row: {
          created_at: string
          id: string
          message_id: string
          user_id: string
        }
        Insert: {
          created_at?: string
          id?: string
          message_id: string
          user_id?: string
        }
        Update: {
          created_at?: string
          id?: string
          message_id?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "starred_messages_message_id_fkey"
            columns: ["message_id"]
            referencedRelation: "messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "starred_messages_message_id_fkey"
            columns: ["message_id"]
            referencedRelation: "shown_messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "starred_messages_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      stories: {
        Row: {
          allow_download: boolean
          audience: string
          caption: string | null
          clip_end_ms: number | null
          clip_start_ms: number | null
          created_at: string
          expires_at: string
          gallery_hidden: boolean
          id: string
          media_type: string
          media_url: string
          user_id: string
        }
        Insert: {
          allow_download?: boolean
          audience?: string
          caption?: string | null
          clip_end_ms?: number | null
          clip_start_ms?: number | null
          created_at?: string
          expires_at?: string
          gallery_hidden?: boolean
          id?: string
          media_type: string
          media_url: string
          user_id: string
        }
        Update: {
          allow_download?: boolean
          audience?: string
          caption?: string | null
          clip_end_ms?: number | null
          clip_start_ms?: number | null
          created_at?: string
          expires_at?: string
          gallery_hidden?: boolean
          id?: string
          media_type?: string
          media_url?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "stories_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      story_highlights: {
        Row: {
          id: string
          media_type: string
          media_url: string
          position: number
          title: string | null
          user_id: string
        }
        Insert: {
          id?: string
          media_type: string
          media_url: string
          position?: number
          title?: string | null
          user_id: string
        }
        Update: {
          id?: string
          media_type?: string
          media_url?: string
          position?: number
          title?: string | null
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "story_highlights_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      story_poll_votes: {
        Row: {
          option_index: number
          poll_id: string
          user_id: string
          voted_at: string
        }
        Insert: {
          option_index: number
          poll_id: string
          user_id: string
          voted_at?: string
        }
        Update: {
          option_index?: number
          poll_id?: string
          user_id?: string
          voted_at?: string
        }
        Relationships: [
          {
            foreignKeyName: "story_poll_votes_poll_id_fkey"
            columns: ["poll_id"]
            referencedRelation: "story_polls"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "story_poll_votes_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      story_polls: {
        Row: {
          created_at: string
          id: string
          options: string[]
          question: string
          story_id: string
        }
        Insert: {
          created_at?: string
          id?: string
          options: string[]
          question: string
          story_id: string
        }
        Update: {
          created_at?: string
          id?: string
          options?: string[]
          question?: string
          story_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "story_polls_story_id_fkey"
            columns: ["story_id"]
            referencedRelation: "stories"
            referencedColumns: ["id"]
          },
        ]
      }
      story_question_answers: {
        Row: {
          answer: string
          created_at: string
          id: string
          question_id: string
          user_id: string
        }
        Insert: {
          answer: string
          created_at?: string
          id?: string
          question_id: string
          user_id: string
        }
        Update: {
          answer?: string
          created_at?: string
          id?: string
          question_id?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "story_question_answers_question_id_fkey"
            columns: ["question_id"]
            referencedRelation: "story_questions"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "story_question_answers_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      story_questions: {
        Row: {
          created_at: string
          id: string
          prompt: string
          story_id: string
        }
        Insert: {
          created_at?: string
          id?: string
          prompt: string
          story_id: string
        }
        Update: {
          created_at?: string
          id?: string
          prompt?: string
          story_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "story_questions_story_id_fkey"
            columns: ["story_id"]
            referencedRelation: "stories"
            referencedColumns: ["id"]
          },
        ]
      }
      story_views: {
        Row: {
          id: string
          story_id: string
          user_id: string
          viewed_at: string
        }
        Insert: {
          id?: string
          story_id: string
          user_id: string
          viewed_at?: string
        }
        Update: {
          id?: string
          story_id?: string
          user_id?: string
          viewed_at?: string
        }
        Relationships: [
          {
            foreignKeyName: "story_views_story_id_fkey"
            columns: ["story_id"]
            referencedRelation: "stories"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "story_views_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      stream_messages: {
        Row: {
          content: string
          created_at: string
          id: string
          kind: string
          sender_id: string
          stream_id: string
        }
        Insert: {
          content: string
          created_at?: string
          id?: string
          kind?: string
          sender_id?: string
          stream_id: string
        }
        Update: {
          content?: string
          created_at?: string
          id?: string
          kind?: string
          sender_id?: string
          stream_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "stream_messages_sender_id_fkey"
            columns: ["sender_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "stream_messages_stream_id_fkey"
            columns: ["stream_id"]
            referencedRelation: "live_streams"
            referencedColumns: ["id"]
          },
        ]
      }
      stream_unlocks: {
        Row: {
          stream_id: string
          user_id: string
        }
        Insert: {
          stream_id: string
          user_id: string
        }
        Update: {
          stream_id?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "stream_unlocks_stream_id_fkey"
            columns: ["stream_id"]
            referencedRelation: "live_streams"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "stream_unlocks_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      task_time_entries: {
        Row: {
          ended_at: string | null
          id: string
          notes: string | null
          started_at: string
          task_id: string
          user_id: string
        }
        Insert: {
          ended_at?: string | null
          id?: string
          notes?: string | null
          started_at?: string
          task_id: string
          user_id?: string
        }
        Update: {
          ended_at?: string | null
          id?: string
          notes?: string | null
          started_at?: string
          task_id?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "task_time_entries_task_id_fkey"
            columns: ["task_id"]
            referencedRelation: "project_tasks"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "task_time_entries_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      terms_acceptances: {
        Row: {
          accepted_at: string
          build: number | null
          platform: string | null
          user_id: string
          version: string
        }
        Insert: {
          accepted_at?: string
          build?: number | null
          platform?: string | null
          user_id: string
          version: string
        }
        Update: {
          accepted_at?: string
          build?: number | null
          platform?: string | null
          user_id?: string
          version?: string
        }
        Relationships: [
          {
            foreignKeyName: "terms_acceptances_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      themes: {
        Row: {
          author_id: string | null
          config: NonNullable<Json>
          created_at: string
          id: string
          is_official: boolean
          is_public: boolean
          name: string
        }
        Insert: {
          author_id?: string | null
          config?: NonNullable<Json>
          created_at?: string
          id?: string
          is_official?: boolean
          is_public?: boolean
          name: string
        }
        Update: {
          author_id?: string | null
          config?: NonNullable<Json>
          created_at?: string
          id?: string
          is_official?: boolean
          is_public?: boolean
          name?: string
        }
        Relationships: [
          {
            foreignKeyName: "themes_author_id_fkey"
            columns: ["author_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      tier_subscriptions: {
        Row: {
          cancelled_at: string | null
          creator_id: string
          expires_at: string
          id: string
          price_coins: number
          started_at: string
          subscriber_id: string
          tier_id: string
        }
        Insert: {
          cancelled_at?: string | null
          creator_id: string
          expires_at: string
          id?: string
          price_coins: number
          started_at?: string
          subscriber_id: string
          tier_id: string
        }
        Update: {
          cancelled_at?: string | null
          creator_id?: string
          expires_at?: string
          id?: string
          price_coins?: number
          started_at?: string
          subscriber_id?: string
          tier_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "tier_subscriptions_creator_id_fkey"
            columns: ["creator_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "tier_subscriptions_subscriber_id_fkey"
            columns: ["subscriber_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "tier_subscriptions_tier_id_fkey"
            columns: ["tier_id"]
            referencedRelation: "creator_tiers"
            referencedColumns: ["id"]
          },
        ]
      }
      top_ups: {
        Row: {
          amount: number
          created_at: string
          currency: string
          problem: string | null
          provider: string
          reference: string
          status: string
          user_id: string | null
        }
        Insert: {
          amount: number
          created_at?: string
          currency: string
          poll_url?: string | null
          problem?: string | null
          provider: string
          reference?: string
          status?: string
          user_id?: string | null
        }
        Update: {
          amount?: number
          created_at?: string
          currency?: string
          poll_url?: string | null
          problem?: string | null
          provider?: string
          reference?: string
          status?: string
          user_id?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "top_ups_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      trip_expenses: {
        Row: {
          amount: number
          created_by: string | null
          currency: string
          description: string | null
          id: string
          paid_at: string
          paid_by: string
          split_among: string[]
          trip_id: string
        }
        Insert: {
          amount: number
          created_by?: string | null
          currency?: string
          description?: string | null
          id?: string
          paid_at?: string
          paid_by: string
          split_among?: string[]
          trip_id: string
        }
        Update: {
          amount?: number
          created_by?: string | null
          currency?: string
          description?: string | null
          id?: string
          paid_at?: string
          paid_by?: string
          split_among?: string[]
          trip_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "trip_expenses_created_by_fkey"
            columns: ["created_by"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "trip_expenses_trip_id_fkey"
            columns: ["trip_id"]
            referencedRelation: "trips"
            referencedColumns: ["id"]
          },
        ]
      }
      trip_legs: {
        Row: {
          details: NonNullable<Json>
          ends_at: string | null
          from_place: string | null
          id: string
          kind: string
          position: number
          starts_at: string | null
          to_place: string | null
          trip_id: string
        }
        Insert: {
          details?: NonNullable<Json>
          ends_at?: string | null
          from_place?: string | null
          id?: string
          kind?: string
          position?: number
          starts_at?: string | null
          to_place?: string | null
          trip_id: string
        }
        Update: {
          details?: NonNullable<Json>
          ends_at?: string | null
          from_place?: string | null
          id?: string
          kind?: string
          position?: number
          starts_at?: string | null
          to_place?: string | null
          trip_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "trip_legs_trip_id_fkey"
            columns: ["trip_id"]
            referencedRelation: "trips"
            referencedColumns: ["id"]
          },
        ]
      }
      trip_participants: {
        Row: {
          invited_by: string | null
          joined_at: string
          rsvp: string
          trip_id: string
          user_id: string
        }
        Insert: {
          invited_by?: string | null
          joined_at?: string
          rsvp?: string
          trip_id: string
          user_id: string
        }
        Update: {
          invited_by?: string | null
          joined_at?: string
          rsvp?: string
          trip_id?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "trip_participants_invited_by_fkey"
            columns: ["invited_by"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "trip_participants_trip_id_fkey"
            columns: ["trip_id"]
            referencedRelation: "trips"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "trip_participants_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      trip_photos: {
        Row: {
          caption: string | null
          id: string
          taken_at: string | null
          trip_id: string
          uploaded_at: string
          url: string
          user_id: string
        }
        Insert: {
          caption?: string | null
          id?: string
          taken_at?: string | null
          trip_id: string
          uploaded_at?: string
          url: string
          user_id?: string
        }
        Update: {
          caption?: string | null
          id?: string
          taken_at?: string | null
          trip_id?: string
          uploaded_at?: string
          url?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "trip_photos_trip_id_fkey"
            columns: ["trip_id"]
            referencedRelation: "trips"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "trip_photos_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      trips: {
        Row: {
          conversation_id: string | null
          cover_url: string | null
          created_at: string
          destination: string | null
          ends_on: string | null
          id: string
          notes: string | null
          organizer_id: string
          starts_on: string | null
          title: string
        }
        Insert: {
          conversation_id?: string | null
          cover_url?: string | null
          created_at?: string
          destination?: string | null
          ends_on?: string | null
          id?: string
          notes?: string | null
          organizer_id?: string
          starts_on?: string | null
          title: string
        }
        Update: {
          conversation_id?: string | null
          cover_url?: string | null
          created_at?: string
          destination?: string | null
          ends_on?: string | null
          id?: string
          notes?: string | null
          organizer_id?: string
          starts_on?: string | null
          title?: string
        }
        Relationships: [
          {
            foreignKeyName: "trips_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "trips_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "trips_organizer_id_fkey"
            columns: ["organizer_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      unnamed_uploads: {
        Row: {
          bucket: string
          name: string
        }
        Insert: {
          bucket: string
          name: string
        }
        Update: {
          bucket?: string
          name?: string
        }
        Relationships: []
      }
      user_bans: {
        Row: {
          conversation_id: string | null
          created_at: string
          expires_at: string | null
          id: string
          reason: string | null
          user_id: string
        }
        Insert: {
          banned_by?: string | null
          conversation_id?: string | null
          created_at?: string
          expires_at?: string | null
          id?: string
          reason?: string | null
          user_id: string
        }
        Update: {
          banned_by?: string | null
          conversation_id?: string | null
          created_at?: string
          expires_at?: string | null
          id?: string
          reason?: string | null
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "user_bans_banned_by_fkey"
            columns: ["banned_by"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "user_bans_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "user_bans_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "user_bans_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      user_close_friends: {
        Row: {
          created_at: string
          friend_id: string
          user_id: string
        }
        Insert: {
          created_at?: string
          friend_id: string
          user_id: string
        }
        Update: {
          created_at?: string
          friend_id?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "user_close_friends_friend_id_fkey"
            columns: ["friend_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "user_close_friends_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      user_contacts: {
        Row: {
          confirmed: boolean
          contact_id: string
          created_at: string
          user_id: string
        }
        Insert: {
          confirmed?: boolean
          contact_id: string
          created_at?: string
          user_id: string
        }
        Update: {
          confirmed?: boolean
          contact_id?: string
          created_at?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "user_contacts_contact_id_fkey"
            columns: ["contact_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "user_contacts_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      user_custom_labels: {
        Row: {
          color: string | null
          created_at: string
          id: string
          name: string
          position: number
          user_id: string
        }
        Insert: {
          color?: string | null
          created_at?: string
          id?: string
          name: string
          position?: number
          user_id?: string
        }
        Update: {
          color?: string | null
          created_at?: string
          id?: string
          name?: string
          position?: number
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "user_custom_labels_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      user_file_shares: {
        Row: {
          created_at: string
          file_id: string
          permission: string
          shared_with: string
        }
        Insert: {
          created_at?: string
          file_id: string
          permission?: string
          shared_with: string
        }
        Update: {
          created_at?: string
          file_id?: string
          permission?: string
          shared_with?: string
        }
        Relationships: [
          {
            foreignKeyName: "user_file_shares_file_id_fkey"
            columns: ["file_id"]
            referencedRelation: "user_files"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "user_file_shares_shared_with_fkey"
            columns: ["shared_with"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      user_files: {
        Row: {
          created_at: string
          folder_id: string | null
          id: string
          mime_type: string | null
          name: string
          size_bytes: number
          updated_at: string
          url: string
          user_id: string
          visibility: string
        }
        Insert: {
          created_at?: string
          folder_id?: string | null
          id?: string
          mime_type?: string | null
          name: string
          size_bytes?: number
          updated_at?: string
          url: string
          user_id?: string
          visibility?: string
        }
        Update: {
          created_at?: string
          folder_id?: string | null
          id?: string
          mime_type?: string | null
          name?: string
          size_bytes?: number
          updated_at?: string
          url?: string
          user_id?: string
          visibility?: string
        }
        Relationships: [
          {
            foreignKeyName: "user_files_folder_id_fkey"
            columns: ["folder_id"]
            referencedRelation: "user_folders"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "user_files_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      user_folders: {
        Row: {
          created_at: string
          id: string
          name: string
          parent_id: string | null
          user_id: string
        }
        Insert: {
          created_at?: string
          id?: string
          name: string
          parent_id?: string | null
          user_id?: string
        }
        Update: {
          created_at?: string
          id?: string
          name?: string
          parent_id?: string | null
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "user_folders_parent_id_fkey"
            columns: ["parent_id"]
            referencedRelation: "user_folders"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "user_folders_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      user_follows: {
        Row: {
          created_at: string
          followee_id: string
          follower_id: string
        }
        Insert: {
          created_at?: string
          followee_id: string
          follower_id: string
        }
        Update: {
          created_at?: string
          followee_id?: string
          follower_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "user_follows_followee_id_fkey"
            columns: ["followee_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "user_follows_follower_id_fkey"
            columns: ["follower_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      user_games: {
        Row: {
          added_at: string
          game_id: string
          handle: string | null
          platform: string | null
          user_id: string
        }
        Insert: {
          added_at?: string
          game_id: string
          handle?: string | null
          platform?: string | null
          user_id: string
        }
        Update: {
          added_at?: string
          game_id?: string
          handle?: string | null
          platform?: string | null
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "user_games_game_id_fkey"
            columns: ["game_id"]
            referencedRelation: "games"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "user_games_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      user_installed_packs: {
        Row: {
          installed_at: string
          pack_id: string
          pack_kind: string
          user_id: string
        }
        Insert: {
          installed_at?: string
          pack_id: string
          pack_kind: string
          user_id: string
        }
        Update: {
          installed_at?: string
          pack_id?: string
          pack_kind?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "user_installed_packs_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      user_installed_reactions: {
        Row: {
          created_at: string
          reaction_id: string
          user_id: string
        }
        Insert: {
          created_at?: string
          reaction_id: string
          user_id?: string
        }
        Update: {
          created_at?: string
          reaction_id?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "user_installed_reactions_reaction_id_fkey"
            columns: ["reaction_id"]
            referencedRelation: "custom_reactions"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "user_installed_reactions_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      user_photos: {
        Row: {
          created_at: string
          id: string
          position: number
          url: string
          user_id: string
        }
        Insert: {
          created_at?: string
          id?: string
          position?: number
          url: string
          user_id: string
        }
        Update: {
          created_at?: string
          id?: string
          position?: number
          url?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "user_photos_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      user_pin_codes: {
        Row: {
          conversation_id: string
          user_id: string
        }
        Insert: {
          conversation_id: string
          failed_tries?: number
          locked_until?: string | null
          pin_hash: string
          tried_hash?: string | null
          tried_in?: number | null
          user_id: string
        }
        Update: {
          conversation_id?: string
          failed_tries?: number
          locked_until?: string | null
          pin_hash?: string
          tried_hash?: string | null
          tried_in?: number | null
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "user_pin_codes_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "user_pin_codes_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "user_pin_codes_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      user_presence_history: {
        Row: {
          changed_at: string
          id: number
          source: string | null
          status: string
          user_id: string
        }
        Insert: {
          changed_at?: string
          id?: never
          source?: string | null
          status: string
          user_id: string
        }
        Update: {
          changed_at?: string
          id?: never
          source?: string | null
          status?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "user_presence_history_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      user_priority_senders: {
        Row: {
          created_at: string
          sender_id: string
          user_id: string
        }
        Insert: {
          created_at?: string
          sender_id: string
          user_id?: string
        }
        Update: {
          created_at?: string
          sender_id?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "user_priority_senders_sender_id_fkey"
            columns: ["sender_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "user_priority_senders_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      user_reminders: {
        Row: {
          created_at: string
          due_at: string
          fired_at: string | null
          id: string
          notified_at: string | null
          target_id: string | null
          target_kind: string | null
          title: string
          user_id: string
        }
        Insert: {
          created_at?: string
          due_at: string
          fired_at?: string | null
          id?: string
          notified_at?: string | null
          target_id?: string | null
          target_kind?: string | null
          title: string
          user_id?: string
        }
        Update: {
          created_at?: string
          due_at?: string
          fired_at?: string | null
          id?: string
          notified_at?: string | null
          target_id?: string | null
          target_kind?: string | null
          title?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "user_reminders_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      user_sessions: {
        Row: {
          app_version: string | null
          auth_session_id: string | null
          created_at: string
          device_id: string
          device_label: string | null
          id: string
          last_active: string
          platform: string | null
          push_token: string | null
          revoked_at: string | null
          user_id: string
        }
        Insert: {
          app_version?: string | null
          auth_session_id?: string | null
          created_at?: string
          device_id: string
          device_label?: string | null
          id?: string
          last_active?: string
          platform?: string | null
          push_token?: string | null
          revoked_at?: string | null
          user_id: string
        }
        Update: {
          app_version?: string | null
          auth_session_id?: string | null
          created_at?: string
          device_id?: string
          device_label?: string | null
          id?: string
          last_active?: string
          platform?: string | null
          push_token?: string | null
          revoked_at?: string | null
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "user_sessions_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      user_status_templates: {
        Row: {
          created_at: string
          duration_minutes: number | null
          emoji: string | null
          id: string
          message: string | null
          name: string
          status: string | null
          user_id: string
        }
        Insert: {
          created_at?: string
          duration_minutes?: number | null
          emoji?: string | null
          id?: string
          message?: string | null
          name: string
          status?: string | null
          user_id: string
        }
        Update: {
          created_at?: string
          duration_minutes?: number | null
          emoji?: string | null
          id?: string
          message?: string | null
          name?: string
          status?: string | null
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "user_status_templates_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      user_streaks: {
        Row: {
          current_days: number
          last_active_date: string | null
          longest_days: number
          updated_at: string
          user_id: string
        }
        Insert: {
          current_days?: number
          last_active_date?: string | null
          longest_days?: number
          updated_at?: string
          user_id: string
        }
        Update: {
          current_days?: number
          last_active_date?: string | null
          longest_days?: number
          updated_at?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "user_streaks_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      user_wallets: {
        Row: {
          balance: number
          currency: string
          locked_at: string | null
          updated_at: string
          user_id: string
        }
        Insert: {
          balance?: number
          currency?: string
          locked_at?: string | null
          updated_at?: string
          user_id: string
        }
        Update: {
          balance?: number
          currency?: string
          locked_at?: string | null
          updated_at?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "user_wallets_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      user_warnings: {
        Row: {
          conversation_id: string | null
          created_at: string
          expires_at: string | null
          id: string
          reason: string | null
          seen_at: string | null
          user_id: string
        }
        Insert: {
          conversation_id?: string | null
          created_at?: string
          expires_at?: string | null
          id?: string
          reason?: string | null
          seen_at?: string | null
          user_id: string
          warned_by?: string | null
        }
        Update: {
          conversation_id?: string | null
          created_at?: string
          expires_at?: string | null
          id?: string
          reason?: string | null
          seen_at?: string | null
          user_id?: string
          warned_by?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "user_warnings_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "user_warnings_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "user_warnings_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "user_warnings_warned_by_fkey"
            columns: ["warned_by"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      users: {
        Row: {
          allow_event_invites_from: string
          allow_gift_messages: boolean
          allow_payment_requests_from: string
          allow_polls_in_dms: boolean
          allow_tips: boolean
          availability_emoji: string | null
          availability_message: string | null
          availability_status: string
          avatar_url: string | null
          badges: string[]
          bio: string | null
          birthday: string | null
          business_category: string | null
          business_hours: Json | null
          company: string | null
          cover_url: string | null
          created_at: string
          display_name: string | null
          hide_from_search: boolean
          id: string
          interests: string[]
          is_bot: boolean
          languages_spoken: string[]
          last_seen: string | null
          last_seen_to: string
          live_status: Json | null
          location_city: string | null
          location_country: string | null
          occupation: string | null
          onboarded_at: string | null
          profile_emoji: string | null
          profile_theme_color: string | null
          profile_views_count: number
          pronouns: string | null
          relationship_status: string | null
          school: string | null
          show_availability_to: string
          show_bio_to: string
          show_last_seen: boolean
          show_phone_to: string
          show_photo_to: string
          show_story_gallery: boolean
          social_links: NonNullable<Json>
          status_text: string
          username: string | null
          verified: boolean
          website: string | null
          who_can_add_to_groups: string
          who_can_call_me: string
          who_can_message: string
          zodiac_sign: string | null
          is_kept_by_call: boolean | null
          live_status_of: Json | null
          wants_quiet: boolean | null
        }
        Insert: {
          a11y_always_show_captions?: boolean
          a11y_caption_size?: string
          a11y_color_palette?: string
          a11y_high_contrast?: boolean
          a11y_larger_touch_targets?: boolean
          a11y_reduce_motion?: boolean
          a11y_reduce_transparency?: boolean
          a11y_screen_reader_hints?: boolean
          a11y_speak_incoming?: boolean
          a11y_voice_control?: boolean
          accent_color_pref?: string | null
          account_status?: string
          active_org_id?: string | null
          active_theme_id?: string | null
          ai_auto_summarize_threads?: boolean
          ai_communication_style?: string | null
          ai_features_enabled?: boolean
          ai_monthly_token_quota?: number
          ai_smart_replies?: boolean
          ai_tone_preset?: string
          ai_translate_preference?: string | null
          allow_automation?: boolean
          allow_event_invites_from?: string
          allow_external_link_unfurls?: boolean
          allow_friend_suggestions?: boolean
          allow_gift_messages?: boolean
          allow_nearby?: boolean
          allow_payment_requests_from?: string
          allow_polls_in_dms?: boolean
          allow_tips?: boolean
          animated_reactions?: boolean
          anonymous_in_groups?: boolean
          app_language?: string
          archive_on_swipe?: boolean
          auto_clear_media_days?: number
          auto_download_cellular?: boolean
          auto_download_wifi?: boolean
          auto_save_to_gallery?: boolean
          auto_signout_inactive_days?: number | null
          auto_status_after_inactive_minutes?: number
          auto_status_based_on_calendar?: boolean
          auto_status_in_call?: boolean
          availability_emoji?: string | null
          availability_expires_at?: string | null
          availability_message?: string | null
          availability_status?: string
          avatar_url?: string | null
          background_pack_id?: string | null
          backups_enabled?: boolean
          badges?: string[]
          bio?: string | null
          birthday?: string | null
          block_screenshots?: boolean
          bubble_style?: string
          business_category?: string | null
          business_hours?: Json | null
          cache_limit_mb?: number
          calendar_sync_enabled?: boolean
          call_auto_gain?: boolean
          call_camera_default?: string
          call_data_saver?: boolean
          call_echo_cancellation?: boolean
          call_low_light_enhance?: boolean
          call_max_duration_minutes?: number
          call_noise_suppression?: boolean
          call_p2p?: string
          call_portrait_mode?: boolean
          call_quality?: string
          call_record_consent_required?: boolean
          call_ringtone_choice?: string
          call_screen_blur?: boolean
          call_show_quality_stats?: boolean
          call_speaker_default?: boolean
          call_waiting_enabled?: boolean
          channel_default_notify?: string
          chat_density?: string
          clear_cache_on_logout?: boolean
          compact_inbox?: boolean
          company?: string | null
          composer_attach_default?: string
          composer_send_voice_on_hold?: boolean
          composer_show_attach_button?: boolean
          composer_show_emoji_picker?: boolean
          composer_show_gif_picker?: boolean
          composer_show_location?: boolean
          composer_show_mention_hints?: boolean
          composer_show_polls?: boolean
          composer_show_stickers_tab?: boolean
          composer_show_voice_button?: boolean
          compress_above_mb?: number
          confirm_send_large_group_threshold?: number
          cover_url?: string | null
          created_at?: string
          critical_alerts_enabled?: boolean
          custom_reactions_enabled?: boolean
          daily_activity_goal_minutes?: number
          dark_mode_pref?: string
          date_format?: string
          default_file_visibility?: string
          delete_after_view_default?: boolean
          delete_inactive_after_months?: number | null
          discover_region?: string | null
          discoverable_by_email?: boolean
          discoverable_by_phone?: boolean
          display_name?: string | null
          dnd_end_minute?: number | null
          dnd_start_minute?: number | null
          double_tap_emoji?: string
          drafts_retention_days?: number
          e2e_enabled?: boolean
          emoji_skin_tone?: string
          enter_to_send_on_web?: boolean
          exclude_from_indexing?: boolean
          first_day_of_week?: number
          font_pack_id?: string | null
          format_markdown?: boolean
          forward_secrecy_enabled?: boolean
          group_default_notify?: string
          haptic_on_failed_send?: boolean
          haptic_on_send?: boolean
          hide_forward_count?: boolean
          hide_from_search?: boolean
          hide_link_previews?: boolean
          hide_notification_preview?: boolean
          hide_online_status?: boolean
          hide_typing_indicator?: boolean
          holiday_calendar?: string | null
          id: string
          in_call_until?: string | null
          interests?: string[]
          is_bot?: boolean
          keep_originals?: boolean
          languages_spoken?: string[]
          last_backup_at?: string | null
          last_backup_size_bytes?: number | null
          last_seen?: string | null
          last_seen_to?: string
          live_status?: Json | null
          location_city?: string | null
          location_country?: string | null
          location_share_default?: string
          location_share_max_minutes?: number
          low_data_mode?: boolean
          mark_read_on_focus?: boolean
          mark_read_on_react?: boolean
          mark_read_on_reply?: boolean
          mark_read_on_scroll?: boolean
          mask_phone_in_calls?: boolean
          measurement_system?: string
          media_quality?: string
          message_tone_id?: string
          monthly_message_limit?: number
          muted_keywords?: string
          mutual_contacts_visible?: boolean
          notify_bundle_count_only?: boolean
          notify_during_call?: boolean
          notify_first_message_only?: boolean
          notify_group_summary?: boolean
          notify_in_app_sound?: boolean
          notify_in_app_vibration?: boolean
          notify_inline_reply?: boolean
          notify_led_color?: string | null
          notify_mention_keywords?: string[]
          notify_mentions_only?: boolean
          notify_only_priority_senders?: boolean
          notify_priority_keywords?: string[]
          notify_replies_only?: boolean
          notify_ringtone_volume?: number
          notify_show_avatar?: boolean
          notify_show_message_text?: boolean
          notify_show_sender_name?: boolean
          notify_silent_on_dnd?: boolean
          notify_smart_summary?: boolean
          notify_weekdays_only?: boolean
          number_format?: string
          occupation?: string | null
          onboarded_at?: string | null
          org_invite_email?: string | null
          own_availability_emoji?: string | null
          own_availability_message?: string | null
          own_availability_status?: string | null
          own_avatar_url?: string | null
          own_bio?: string | null
          own_birthday?: string | null
          own_last_seen?: string | null
          payment_currency?: string
          personalize_with_history?: boolean
          phone?: string | null
          play_send_sound?: boolean
          prefer_rtl_layout?: boolean
          preferred_currency?: string
          profile_emoji?: string | null
          profile_theme_color?: string | null
          profile_views_count?: number
          profile_views_visible?: boolean
          pronouns?: string | null
          push_priority?: string
          quick_reactions?: string[]
          reaction_count_visible?: boolean
          reaction_sound_effects?: boolean
          read_receipt_delay_seconds?: number
          relationship_status?: string | null
          require_contact_match?: boolean
          ringtone_id?: string
          save_voice_notes_to_files?: boolean
          school?: string | null
          sealed_sender_enabled?: boolean
          search_history_enabled?: boolean
          send_button_empty_action?: string
          send_typing_indicator?: boolean
          show_availability_to?: string
          show_bio_to?: string
          show_for_you_feed?: boolean
          show_in_people_you_may_know?: boolean
          show_last_seen?: boolean
          show_link_previews_inline?: boolean
          show_member_avatars_inline?: boolean
          show_others_last_seen?: boolean
          show_others_online?: boolean
          show_others_read_receipts?: boolean
          show_others_typing?: boolean
          show_phone_to?: string
          show_photo_to?: string
          show_read_receipts?: boolean
          show_story_gallery?: boolean
          show_timestamps_always?: boolean
          show_trending?: boolean
          show_unread_count_badge?: boolean
          silence_unknown_senders?: boolean
          snooze_until?: string | null
          social_links?: NonNullable<Json>
          spelling_locale?: string | null
          status_text?: string
          storage_quota_mb?: number
          storage_used_mb?: number
          story_audience?: string
          super_reactions_enabled?: boolean
          swipe_left_action?: string
          swipe_right_action?: string
          sync_paused?: boolean
          sync_throttle_kbps?: number
          text_size?: string
          time_format?: string
          timezone?: string | null
          translate_incoming?: boolean
          updated_at?: string
          username?: string | null
          verified?: boolean
          verify_safety_numbers?: boolean
          video_caption_language?: string | null
          video_default_filter?: string | null
          video_default_virtual_bg?: string | null
          video_show_captions?: boolean
          voice_allow_clone?: boolean
          voice_auto_transcribe?: boolean
          voice_background_filter_strength?: number
          voice_clarity_boost?: boolean
          voice_playback_speed?: number
          voice_show_waveform?: boolean
          warn_on_key_change?: boolean
          website?: string | null
          who_can_add_to_groups?: string
          who_can_call_me?: string
          who_can_message?: string
          wifi_only_backups?: boolean
          wiki_default_role?: string
          work_days?: number[]
          work_hours_end?: string | null
          work_hours_start?: string | null
          workflow_quota?: number
          zodiac_sign?: string | null
        }
        Update: {
          a11y_always_show_captions?: boolean
          a11y_caption_size?: string
          a11y_color_palette?: string
          a11y_high_contrast?: boolean
          a11y_larger_touch_targets?: boolean
          a11y_reduce_motion?: boolean
          a11y_reduce_transparency?: boolean
          a11y_screen_reader_hints?: boolean
          a11y_speak_incoming?: boolean
          a11y_voice_control?: boolean
          accent_color_pref?: string | null
          account_status?: string
          active_org_id?: string | null
          active_theme_id?: string | null
          ai_auto_summarize_threads?: boolean
          ai_communication_style?: string | null
          ai_features_enabled?: boolean
          ai_monthly_token_quota?: number
          ai_smart_replies?: boolean
          ai_tone_preset?: string
          ai_translate_preference?: string | null
          allow_automation?: boolean
          allow_event_invites_from?: string
          allow_external_link_unfurls?: boolean
          allow_friend_suggestions?: boolean
          allow_gift_messages?: boolean
          allow_nearby?: boolean
          allow_payment_requests_from?: string
          allow_polls_in_dms?: boolean
          allow_tips?: boolean
          animated_reactions?: boolean
          anonymous_in_groups?: boolean
          app_language?: string
          archive_on_swipe?: boolean
          auto_clear_media_days?: number
          auto_download_cellular?: boolean
          auto_download_wifi?: boolean
          auto_save_to_gallery?: boolean
          auto_signout_inactive_days?: number | null
          auto_status_after_inactive_minutes?: number
          auto_status_based_on_calendar?: boolean
          auto_status_in_call?: boolean
          availability_emoji?: string | null
          availability_expires_at?: string | null
          availability_message?: string | null
          availability_status?: string
          avatar_url?: string | null
          background_pack_id?: string | null
          backups_enabled?: boolean
          badges?: string[]
          bio?: string | null
          birthday?: string | null
          block_screenshots?: boolean
          bubble_style?: string
          business_category?: string | null
          business_hours?: Json | null
          cache_limit_mb?: number
          calendar_sync_enabled?: boolean
          call_auto_gain?: boolean
          call_camera_default?: string
          call_data_saver?: boolean
          call_echo_cancellation?: boolean
          call_low_light_enhance?: boolean
          call_max_duration_minutes?: number
          call_noise_suppression?: boolean
          call_p2p?: string
          call_portrait_mode?: boolean
          call_quality?: string
          call_record_consent_required?: boolean
          call_ringtone_choice?: string
          call_screen_blur?: boolean
          call_show_quality_stats?: boolean
          call_speaker_default?: boolean
          call_waiting_enabled?: boolean
          channel_default_notify?: string
          chat_density?: string
          clear_cache_on_logout?: boolean
          compact_inbox?: boolean
          company?: string | null
          composer_attach_default?: string
          composer_send_voice_on_hold?: boolean
          composer_show_attach_button?: boolean
          composer_show_emoji_picker?: boolean
          composer_show_gif_picker?: boolean
          composer_show_location?: boolean
          composer_show_mention_hints?: boolean
          composer_show_polls?: boolean
          composer_show_stickers_tab?: boolean
          composer_show_voice_button?: boolean
          compress_above_mb?: number
          confirm_send_large_group_threshold?: number
          cover_url?: string | null
          created_at?: string
          critical_alerts_enabled?: boolean
          custom_reactions_enabled?: boolean
          daily_activity_goal_minutes?: number
          dark_mode_pref?: string
          date_format?: string
          default_file_visibility?: string
          delete_after_view_default?: boolean
          delete_inactive_after_months?: number | null
          discover_region?: string | null
          discoverable_by_email?: boolean
          discoverable_by_phone?: boolean
          display_name?: string | null
          dnd_end_minute?: number | null
          dnd_start_minute?: number | null
          double_tap_emoji?: string
          drafts_retention_days?: number
          e2e_enabled?: boolean
          emoji_skin_tone?: string
          enter_to_send_on_web?: boolean
          exclude_from_indexing?: boolean
          first_day_of_week?: number
          font_pack_id?: string | null
          format_markdown?: boolean
          forward_secrecy_enabled?: boolean
          group_default_notify?: string
          haptic_on_failed_send?: boolean
          haptic_on_send?: boolean
          hide_forward_count?: boolean
          hide_from_search?: boolean
          hide_link_previews?: boolean
          hide_notification_preview?: boolean
          hide_online_status?: boolean
          hide_typing_indicator?: boolean
          holiday_calendar?: string | null
          id?: string
          in_call_until?: string | null
          interests?: string[]
          is_bot?: boolean
          keep_originals?: boolean
          languages_spoken?: string[]
          last_backup_at?: string | null
          last_backup_size_bytes?: number | null
          last_seen?: string | null
          last_seen_to?: string
          live_status?: Json | null
          location_city?: string | null
          location_country?: string | null
          location_share_default?: string
          location_share_max_minutes?: number
          low_data_mode?: boolean
          mark_read_on_focus?: boolean
          mark_read_on_react?: boolean
          mark_read_on_reply?: boolean
          mark_read_on_scroll?: boolean
          mask_phone_in_calls?: boolean
          measurement_system?: string
          media_quality?: string
          message_tone_id?: string
          monthly_message_limit?: number
          muted_keywords?: string
          mutual_contacts_visible?: boolean
          notify_bundle_count_only?: boolean
          notify_during_call?: boolean
          notify_first_message_only?: boolean
          notify_group_summary?: boolean
          notify_in_app_sound?: boolean
          notify_in_app_vibration?: boolean
          notify_inline_reply?: boolean
          notify_led_color?: string | null
          notify_mention_keywords?: string[]
          notify_mentions_only?: boolean
          notify_only_priority_senders?: boolean
          notify_priority_keywords?: string[]
          notify_replies_only?: boolean
          notify_ringtone_volume?: number
          notify_show_avatar?: boolean
          notify_show_message_text?: boolean
          notify_show_sender_name?: boolean
          notify_silent_on_dnd?: boolean
          notify_smart_summary?: boolean
          notify_weekdays_only?: boolean
          number_format?: string
          occupation?: string | null
          onboarded_at?: string | null
          org_invite_email?: string | null
          own_availability_emoji?: string | null
          own_availability_message?: string | null
          own_availability_status?: string | null
          own_avatar_url?: string | null
          own_bio?: string | null
          own_birthday?: string | null
          own_last_seen?: string | null
          payment_currency?: string
          personalize_with_history?: boolean
          phone?: string | null
          play_send_sound?: boolean
          prefer_rtl_layout?: boolean
          preferred_currency?: string
          profile_emoji?: string | null
          profile_theme_color?: string | null
          profile_views_count?: number
          profile_views_visible?: boolean
          pronouns?: string | null
          push_priority?: string
          quick_reactions?: string[]
          reaction_count_visible?: boolean
          reaction_sound_effects?: boolean
          read_receipt_delay_seconds?: number
          relationship_status?: string | null
          require_contact_match?: boolean
          ringtone_id?: string
          save_voice_notes_to_files?: boolean
          school?: string | null
          sealed_sender_enabled?: boolean
          search_history_enabled?: boolean
          send_button_empty_action?: string
          send_typing_indicator?: boolean
          show_availability_to?: string
          show_bio_to?: string
          show_for_you_feed?: boolean
          show_in_people_you_may_know?: boolean
          show_last_seen?: boolean
          show_link_previews_inline?: boolean
          show_member_avatars_inline?: boolean
          show_others_last_seen?: boolean
          show_others_online?: boolean
          show_others_read_receipts?: boolean
          show_others_typing?: boolean
          show_phone_to?: string
          show_photo_to?: string
          show_read_receipts?: boolean
          show_story_gallery?: boolean
          show_timestamps_always?: boolean
          show_trending?: boolean
          show_unread_count_badge?: boolean
          silence_unknown_senders?: boolean
          snooze_until?: string | null
          social_links?: NonNullable<Json>
          spelling_locale?: string | null
          status_text?: string
          storage_quota_mb?: number
          storage_used_mb?: number
          story_audience?: string
          super_reactions_enabled?: boolean
          swipe_left_action?: string
          swipe_right_action?: string
          sync_paused?: boolean
          sync_throttle_kbps?: number
          text_size?: string
          time_format?: string
          timezone?: string | null
          translate_incoming?: boolean
          updated_at?: string
          username?: string | null
          verified?: boolean
          verify_safety_numbers?: boolean
          video_caption_language?: string | null
          video_default_filter?: string | null
          video_default_virtual_bg?: string | null
          video_show_captions?: boolean
          voice_allow_clone?: boolean
          voice_auto_transcribe?: boolean
          voice_background_filter_strength?: number
          voice_clarity_boost?: boolean
          voice_playback_speed?: number
          voice_show_waveform?: boolean
          warn_on_key_change?: boolean
          website?: string | null
          who_can_add_to_groups?: string
          who_can_call_me?: string
          who_can_message?: string
          wifi_only_backups?: boolean
          wiki_default_role?: string
          work_days?: number[]
          work_hours_end?: string | null
          work_hours_start?: string | null
          workflow_quota?: number
          zodiac_sign?: string | null
        }
        Relationships: []
      }
      view_once_media: {
        Row: {
          file: string
          message_id: string
        }
        Insert: {
          file: string
          message_id: string
        }
        Update: {
          file?: string
          message_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "view_once_media_message_id_fkey"
            columns: ["message_id"]
            referencedRelation: "messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "view_once_media_message_id_fkey"
            columns: ["message_id"]
            referencedRelation: "shown_messages"
            referencedColumns: ["id"]
          },
        ]
      }
      view_once_openings: {
        Row: {
          message_id: string
          opened_at: string
          user_id: string
        }
        Insert: {
          message_id: string
          opened_at?: string
          user_id: string
        }
        Update: {
          message_id?: string
          opened_at?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "view_once_openings_message_id_fkey"
            columns: ["message_id"]
            referencedRelation: "messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "view_once_openings_message_id_fkey"
            columns: ["message_id"]
            referencedRelation: "shown_messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "view_once_openings_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      voice_room_participants: {
        Row: {
          camera_on: boolean
          hand_raised_at: string | null
          joined_at: string
          left_at: string | null
          may_speak: boolean
          microphone_on: boolean
          muted: boolean
          room_id: string
          user_id: string
        }
        Insert: {
          camera_on?: boolean
          device?: string | null
          hand_raised_at?: string | null
          joined_at?: string
          left_at?: string | null
          may_speak?: boolean
          microphone_on?: boolean
          muted?: boolean
          removed?: boolean
          room_id: string
          user_id: string
        }
        Update: {
          camera_on?: boolean
          device?: string | null
          hand_raised_at?: string | null
          joined_at?: string
          left_at?: string | null
          may_speak?: boolean
          microphone_on?: boolean
          muted?: boolean
          removed?: boolean
          room_id?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "voice_room_participants_room_id_fkey"
            columns: ["room_id"]
            referencedRelation: "voice_rooms"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "voice_room_participants_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      voice_room_pulses: {
        Row: {
          room_id: string
          seen_at: string
          user_id: string
        }
        Insert: {
          room_id: string
          seen_at?: string
          user_id: string
        }
        Update: {
          room_id?: string
          seen_at?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "voice_room_pulses_room_id_user_id_fkey"
            columns: ["room_id", "user_id"]
            referencedRelation: "voice_room_participants"
            referencedColumns: ["room_id", "user_id"]
          },
        ]
      }
      voice_rooms: {
        Row: {
          admins_only_speak: boolean
          conversation_id: string | null
          ended_at: string | null
          host_id: string
          id: string
          invite_only: boolean
          join_muted: boolean
          kind: string
          started_at: string
          title: string | null
          tidy_room: undefined | null
        }
        Insert: {
          admins_only_speak?: boolean
          announced?: boolean
          conversation_id?: string | null
          ended_at?: string | null
          host_id: string
          id?: string
          invite_only?: boolean
          invite_token?: string
          join_muted?: boolean
          kind?: string
          on_media_server?: boolean
          started_at?: string
          title?: string | null
        }
        Update: {
          admins_only_speak?: boolean
          announced?: boolean
          conversation_id?: string | null
          ended_at?: string | null
          host_id?: string
          id?: string
          invite_only?: boolean
          invite_token?: string
          join_muted?: boolean
          kind?: string
          on_media_server?: boolean
          started_at?: string
          title?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "voice_rooms_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "voice_rooms_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "voice_rooms_host_id_fkey"
            columns: ["host_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      water_intake: {
        Row: {
          change_id: string | null
          intake_date: string
          ml: number
          user_id: string
        }
        Insert: {
          change_id?: string | null
          intake_date: string
          ml?: number
          user_id: string
        }
        Update: {
          change_id?: string | null
          intake_date?: string
          ml?: number
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "water_intake_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      wellness_consents: {
        Row: {
          given_at: string
          user_id: string
          version: string
          withdrawn_at: string | null
        }
        Insert: {
          given_at?: string
          user_id: string
          version: string
          withdrawn_at?: string | null
        }
        Update: {
          given_at?: string
          user_id?: string
          version?: string
          withdrawn_at?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "wellness_consents_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      wellness_goals: {
        Row: {
          created_at: string
          end_date: string | null
          id: string
          kind: string
          start_date: string | null
          target: number
          unit: string
          user_id: string
        }
        Insert: {
          created_at?: string
          end_date?: string | null
          id?: string
          kind: string
          start_date?: string | null
          target: number
          unit: string
          user_id?: string
        }
        Update: {
          created_at?: string
          end_date?: string | null
          id?: string
          kind?: string
          start_date?: string | null
          target?: number
          unit?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "wellness_goals_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      whiteboard_strokes: {
        Row: {
          color: string | null
          drawer_id: string
          drawn_at: string
          id: string
          path: NonNullable<Json>
          whiteboard_id: string
          width: number
        }
        Insert: {
          color?: string | null
          drawer_id?: string
          drawn_at?: string
          id?: string
          path?: NonNullable<Json>
          whiteboard_id: string
          width?: number
        }
        Update: {
          color?: string | null
          drawer_id?: string
          drawn_at?: string
          id?: string
          path?: NonNullable<Json>
          whiteboard_id?: string
          width?: number
        }
        Relationships: [
          {
            foreignKeyName: "whiteboard_strokes_drawer_id_fkey"
            columns: ["drawer_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "whiteboard_strokes_whiteboard_id_fkey"
            columns: ["whiteboard_id"]
            referencedRelation: "shared_whiteboards"
            referencedColumns: ["id"]
          },
        ]
      }
      wiki_categories: {
        Row: {
          conversation_id: string
          created_at: string
          created_by: string | null
          id: string
          name: string
          position: number
        }
        Insert: {
          conversation_id: string
          created_at?: string
          created_by?: string | null
          id?: string
          name: string
          position?: number
        }
        Update: {
          conversation_id?: string
          created_at?: string
          created_by?: string | null
          id?: string
          name?: string
          position?: number
        }
        Relationships: [
          {
            foreignKeyName: "wiki_categories_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "wiki_categories_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "wiki_categories_created_by_fkey"
            columns: ["created_by"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      wiki_page_comments: {
        Row: {
          body: string
          created_at: string
          id: string
          page_id: string
          user_id: string
        }
        Insert: {
          body: string
          created_at?: string
          id?: string
          page_id: string
          user_id?: string
        }
        Update: {
          body?: string
          created_at?: string
          id?: string
          page_id?: string
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "wiki_page_comments_page_id_fkey"
            columns: ["page_id"]
            referencedRelation: "wiki_pages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "wiki_page_comments_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      wiki_page_history: {
        Row: {
          body_md: string
          created_at: string
          edited_by: string | null
          id: string
          page_id: string
          title: string
        }
        Insert: {
          body_md: string
          created_at?: string
          edited_by?: string | null
          id?: string
          page_id: string
          title: string
        }
        Update: {
          body_md?: string
          created_at?: string
          edited_by?: string | null
          id?: string
          page_id?: string
          title?: string
        }
        Relationships: [
          {
            foreignKeyName: "wiki_page_history_edited_by_fkey"
            columns: ["edited_by"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "wiki_page_history_page_id_fkey"
            columns: ["page_id"]
            referencedRelation: "wiki_pages"
            referencedColumns: ["id"]
          },
        ]
      }
      wiki_pages: {
        Row: {
          author_id: string | null
          body_md: string
          category_id: string | null
          conversation_id: string
          created_at: string
          id: string
          last_edited_by: string | null
          published: boolean
          slug: string
          title: string
          updated_at: string
          wiki_follower_count: number | null
        }
        Insert: {
          author_id?: string | null
          body_md?: string
          category_id?: string | null
          conversation_id: string
          created_at?: string
          id?: string
          last_edited_by?: string | null
          published?: boolean
          slug: string
          title: string
          updated_at?: string
        }
        Update: {
          author_id?: string | null
          body_md?: string
          category_id?: string | null
          conversation_id?: string
          created_at?: string
          id?: string
          last_edited_by?: string | null
          published?: boolean
          slug?: string
          title?: string
          updated_at?: string
        }
        Relationships: [
          {
            foreignKeyName: "wiki_pages_author_id_fkey"
            columns: ["author_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "wiki_pages_category_id_fkey"
            columns: ["category_id"]
            referencedRelation: "wiki_categories"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "wiki_pages_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "wiki_pages_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "wiki_pages_last_edited_by_fkey"
            columns: ["last_edited_by"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      wiki_subscriptions: {
        Row: {
          page_id: string
          seen_at: string | null
          user_id: string
        }
        Insert: {
          page_id: string
          seen_at?: string | null
          user_id?: string
        }
        Update: {
          page_id?: string
          seen_at?: string | null
          user_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "wiki_subscriptions_page_id_fkey"
            columns: ["page_id"]
            referencedRelation: "wiki_pages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "wiki_subscriptions_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      workflow_runs: {
        Row: {
          error: string | null
          finished_at: string | null
          id: string
          log: Json | null
          started_at: string
          status: string
          workflow_id: string
        }
        Insert: {
          error?: string | null
          finished_at?: string | null
          id?: string
          log?: Json | null
          started_at?: string
          status?: string
          workflow_id: string
        }
        Update: {
          error?: string | null
          finished_at?: string | null
          id?: string
          log?: Json | null
          started_at?: string
          status?: string
          workflow_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "workflow_runs_workflow_id_fkey"
            columns: ["workflow_id"]
            referencedRelation: "workflows"
            referencedColumns: ["id"]
          },
        ]
      }
      workflow_steps: {
        Row: {
          action_config: NonNullable<Json>
          action_kind: string
          id: string
          position: number
          workflow_id: string
        }
        Insert: {
          action_config?: NonNullable<Json>
          action_kind?: string
          id?: string
          position?: number
          workflow_id: string
        }
        Update: {
          action_config?: NonNullable<Json>
          action_kind?: string
          id?: string
          position?: number
          workflow_id?: string
        }
        Relationships: [
          {
            foreignKeyName: "workflow_steps_workflow_id_fkey"
            columns: ["workflow_id"]
            referencedRelation: "workflows"
            referencedColumns: ["id"]
          },
        ]
      }
      workflows: {
        Row: {
          created_at: string
          description: string | null
          enabled: boolean
          id: string
          name: string
          owner_id: string
          trigger_config: NonNullable<Json>
          trigger_kind: string
        }
        Insert: {
          created_at?: string
          description?: string | null
          enabled?: boolean
          id?: string
          name: string
          owner_id?: string
          trigger_config?: NonNullable<Json>
          trigger_kind?: string
        }
        Update: {
          created_at?: string
          description?: string | null
          enabled?: boolean
          id?: string
          name?: string
          owner_id?: string
          trigger_config?: NonNullable<Json>
          trigger_kind?: string
        }
        Relationships: [
          {
            foreignKeyName: "workflows_owner_id_fkey"
            columns: ["owner_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
    }
    Views: {
      active_profile_boosts: {
        Row: {
          ends_at: string | null
          user_id: string | null
        }
        Insert: {
          ends_at?: string | null
          user_id?: string | null
        }
        Update: {
          ends_at?: string | null
          user_id?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "profile_boosts_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      conversation_invites: {
        Row: {
          conversation_id: string | null
          invite_token: string | null
          invite_token_created_at: string | null
          invite_token_expires_at: string | null
        }
        Insert: {
          conversation_id?: string | null
          invite_token?: string | null
          invite_token_created_at?: string | null
          invite_token_expires_at?: string | null
        }
        Update: {
          conversation_id?: string | null
          invite_token?: string | null
          invite_token_created_at?: string | null
          invite_token_expires_at?: string | null
        }
        Relationships: []
      }
      governance_tallies: {
        Row: {
          body: string | null
          closed_at: string | null
          closed_by: string | null
          closes_at: string | null
          community_id: string | null
          counts: number[] | null
          created_at: string | null
          id: string | null
          my_vote: number | null
          options: string[] | null
          proposer_id: string | null
          status: string | null
          title: string | null
        }
        Insert: {
          body?: string | null
          closed_at?: string | null
          closed_by?: string | null
          closes_at?: string | null
          community_id?: string | null
          counts?: never
          created_at?: string | null
          id?: string | null
          my_vote?: never
          options?: string[] | null
          proposer_id?: string | null
          status?: string | null
          title?: string | null
        }
        Update: {
          body?: string | null
          closed_at?: string | null
          closed_by?: string | null
          closes_at?: string | null
          community_id?: string | null
          counts?: never
          created_at?: string | null
          id?: string | null
          my_vote?: never
          options?: string[] | null
          proposer_id?: string | null
          status?: string | null
          title?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "governance_proposals_closed_by_fkey"
            columns: ["closed_by"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "governance_proposals_community_id_fkey"
            columns: ["community_id"]
            referencedRelation: "communities"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "governance_proposals_proposer_id_fkey"
            columns: ["proposer_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      my_conv_members: {
        Row: {
          archived_at: string | null
          conversation_id: string | null
          folder_id: string | null
          joined_at: string | null
          last_mention_at: string | null
          last_read_at: string | null
          marked_unread: boolean | null
          muted_until: string | null
          pinned_at: string | null
          removed_at: string | null
          role: string | null
          seen_at: string | null
          user_id: string | null
          wallpaper: string | null
          group_size: number | null
          newest_is_system: boolean | null
        }
        Insert: {
          archived_at?: string | null
          conversation_id?: string | null
          folder_id?: string | null
          joined_at?: string | null
          last_mention_at?: string | null
          last_read_at?: string | null
          marked_unread?: boolean | null
          muted_until?: string | null
          pinned_at?: string | null
          removed_at?: string | null
          role?: string | null
          seen_at?: string | null
          user_id?: string | null
          wallpaper?: string | null
        }
        Update: {
          archived_at?: string | null
          conversation_id?: string | null
          folder_id?: string | null
          joined_at?: string | null
          last_mention_at?: string | null
          last_read_at?: string | null
          marked_unread?: boolean | null
          muted_until?: string | null
          pinned_at?: string | null
          removed_at?: string | null
          role?: string | null
          seen_at?: string | null
          user_id?: string | null
          wallpaper?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "conv_members_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "conv_members_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "conv_members_folder_id_fkey"
            columns: ["folder_id"]
            referencedRelation: "chat_folders"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "conv_members_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      my_organizations: {
        Row: {
          created_at: string | null
          description: string | null
          id: string | null
          invited_by: string | null
          logo_url: string | null
          member_count: number | null
          name: string | null
          owner_id: string | null
          role: string | null
          slug: string | null
          status: string | null
        }
        Relationships: [
          {
            foreignKeyName: "org_members_invited_by_fkey"
            columns: ["invited_by"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "organizations_owner_id_fkey"
            columns: ["owner_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      my_user: {
        Row: {
          a11y_always_show_captions: boolean | null
          a11y_caption_size: string | null
          a11y_color_palette: string | null
          a11y_high_contrast: boolean | null
          a11y_larger_touch_targets: boolean | null
          a11y_reduce_motion: boolean | null
          a11y_reduce_transparency: boolean | null
          a11y_screen_reader_hints: boolean | null
          a11y_speak_incoming: boolean | null
          a11y_voice_control: boolean | null
          accent_color_pref: string | null
          account_status: string | null
          active_org_id: string | null
          active_theme_id: string | null
          ai_auto_summarize_threads: boolean | null
          ai_communication_style: string | null
          ai_features_enabled: boolean | null
          ai_monthly_token_quota: number | null
          ai_smart_replies: boolean | null
          ai_tone_preset: string | null
          ai_translate_preference: string | null
          allow_automation: boolean | null
          allow_event_invites_from: string | null
          allow_external_link_unfurls: boolean | null
          allow_friend_suggestions: boolean | null
          allow_gift_messages: boolean | null
          allow_nearby: boolean | null
          allow_payment_requests_from: string | null
          allow_polls_in_dms: boolean | null
          allow_tips: boolean | null
          animated_reactions: boolean | null
          anonymous_in_groups: boolean | null
          app_language: string | null
          archive_on_swipe: boolean | null
          auto_clear_media_days: number | null
          auto_download_cellular: boolean | null
          auto_download_wifi: boolean | null
          auto_save_to_gallery: boolean | null
          auto_signout_inactive_days: number | null
          auto_status_after_inactive_minutes: number | null
          auto_status_based_on_calendar: boolean | null
          auto_status_in_call: boolean | null
          availability_emoji: string | null
          availability_expires_at: string | null
          availability_message: string | null
          availability_status: string | null
          avatar_url: string | null
          background_pack_id: string | null
          backups_enabled: boolean | null
          badges: string[] | null
          bio: string | null
          birthday: string | null
          block_screenshots: boolean | null
          bubble_style: string | null
          business_category: string | null
          business_hours: Json | null
          cache_limit_mb: number | null
          calendar_sync_enabled: boolean | null
          call_auto_gain: boolean | null
          call_camera_default: string | null
          call_data_saver: boolean | null
          call_echo_cancellation: boolean | null
          call_low_light_enhance: boolean | null
          call_max_duration_minutes: number | null
          call_noise_suppression: boolean | null
          call_p2p: string | null
          call_portrait_mode: boolean | null
          call_quality: string | null
          call_record_consent_required: boolean | null
          call_ringtone_choice: string | null
          call_screen_blur: boolean | null
          call_show_quality_stats: boolean | null
          call_speaker_default: boolean | null
          call_waiting_enabled: boolean | null
          channel_default_notify: string | null
          chat_density: string | null
          clear_cache_on_logout: boolean | null
          compact_inbox: boolean | null
          company: string | null
          composer_attach_default: string | null
          composer_send_voice_on_hold: boolean | null
          composer_show_attach_button: boolean | null
          composer_show_emoji_picker: boolean | null
          composer_show_gif_picker: boolean | null
          composer_show_location: boolean | null
          composer_show_mention_hints: boolean | null
          composer_show_polls: boolean | null
          composer_show_stickers_tab: boolean | null
          composer_show_voice_button: boolean | null
          compress_above_mb: number | null
          confirm_send_large_group_threshold: number | null
          cover_url: string | null
          created_at: string | null
          critical_alerts_enabled: boolean | null
          custom_reactions_enabled: boolean | null
          daily_activity_goal_minutes: number | null
          dark_mode_pref: string | null
          date_format: string | null
          default_file_visibility: string | null
          delete_after_view_default: boolean | null
          delete_inactive_after_months: number | null
          discover_region: string | null
          discoverable_by_email: boolean | null
          discoverable_by_phone: boolean | null
          display_name: string | null
          dnd_end_minute: number | null
          dnd_start_minute: number | null
          double_tap_emoji: string | null
          drafts_retention_days: number | null
          e2e_enabled: boolean | null
          emoji_skin_tone: string | null
          enter_to_send_on_web: boolean | null
          exclude_from_indexing: boolean | null
          first_day_of_week: number | null
          font_pack_id: string | null
          format_markdown: boolean | null
          forward_secrecy_enabled: boolean | null
          group_default_notify: string | null
          haptic_on_failed_send: boolean | null
          haptic_on_send: boolean | null
          hide_forward_count: boolean | null
          hide_from_search: boolean | null
          hide_link_previews: boolean | null
          hide_notification_preview: boolean | null
          hide_online_status: boolean | null
          hide_typing_indicator: boolean | null
          holiday_calendar: string | null
          id: string | null
          in_call_until: string | null
          interests: string[] | null
          is_bot: boolean | null
          keep_originals: boolean | null
          languages_spoken: string[] | null
          last_backup_at: string | null
          last_backup_size_bytes: number | null
          last_seen: string | null
          last_seen_to: string | null
          live_status: Json | null
          location_city: string | null
          location_country: string | null
          location_share_default: string | null
          location_share_max_minutes: number | null
          low_data_mode: boolean | null
          mark_read_on_focus: boolean | null
          mark_read_on_react: boolean | null
          mark_read_on_reply: boolean | null
          mark_read_on_scroll: boolean | null
          mask_phone_in_calls: boolean | null
          measurement_system: string | null
          media_quality: string | null
          message_tone_id: string | null
          monthly_message_limit: number | null
          muted_keywords: string | null
          mutual_contacts_visible: boolean | null
          notify_bundle_count_only: boolean | null
          notify_during_call: boolean | null
          notify_first_message_only: boolean | null
          notify_group_summary: boolean | null
          notify_in_app_sound: boolean | null
          notify_in_app_vibration: boolean | null
          notify_inline_reply: boolean | null
          notify_led_color: string | null
          notify_mention_keywords: string[] | null
          notify_mentions_only: boolean | null
          notify_only_priority_senders: boolean | null
          notify_priority_keywords: string[] | null
          notify_replies_only: boolean | null
          notify_ringtone_volume: number | null
          notify_show_avatar: boolean | null
          notify_show_message_text: boolean | null
          notify_show_sender_name: boolean | null
          notify_silent_on_dnd: boolean | null
          notify_smart_summary: boolean | null
          notify_weekdays_only: boolean | null
          number_format: string | null
          occupation: string | null
          onboarded_at: string | null
          org_invite_email: string | null
          own_availability_emoji: string | null
          own_availability_message: string | null
          own_availability_status: string | null
          own_avatar_url: string | null
          own_bio: string | null
          own_birthday: string | null
          own_last_seen: string | null
          payment_currency: string | null
          personalize_with_history: boolean | null
          phone: string | null
          play_send_sound: boolean | null
          prefer_rtl_layout: boolean | null
          preferred_currency: string | null
          profile_emoji: string | null
          profile_theme_color: string | null
          profile_views_count: number | null
          profile_views_visible: boolean | null
          pronouns: string | null
          push_priority: string | null
          quick_reactions: string[] | null
          reaction_count_visible: boolean | null
          reaction_sound_effects: boolean | null
          read_receipt_delay_seconds: number | null
          relationship_status: string | null
          require_contact_match: boolean | null
          ringtone_id: string | null
          save_voice_notes_to_files: boolean | null
          school: string | null
          sealed_sender_enabled: boolean | null
          search_history_enabled: boolean | null
          send_button_empty_action: string | null
          send_typing_indicator: boolean | null
          show_availability_to: string | null
          show_bio_to: string | null
          show_for_you_feed: boolean | null
          show_in_people_you_may_know: boolean | null
          show_last_seen: boolean | null
          show_link_previews_inline: boolean | null
          show_member_avatars_inline: boolean | null
          show_others_last_seen: boolean | null
          show_others_online: boolean | null
          show_others_read_receipts: boolean | null
          show_others_typing: boolean | null
          show_phone_to: string | null
          show_photo_to: string | null
          show_read_receipts: boolean | null
          show_story_gallery: boolean | null
          show_timestamps_always: boolean | null
          show_trending: boolean | null
          show_unread_count_badge: boolean | null
          silence_unknown_senders: boolean | null
          snooze_until: string | null
          social_links: Json | null
          spelling_locale: string | null
          status_text: string | null
          storage_quota_mb: number | null
          storage_used_mb: number | null
          story_audience: string | null
          super_reactions_enabled: boolean | null
          swipe_left_action: string | null
          swipe_right_action: string | null
          sync_paused: boolean | null
          sync_throttle_kbps: number | null
          text_size: string | null
          time_format: string | null
          timezone: string | null
          translate_incoming: boolean | null
          updated_at: string | null
          username: string | null
          verified: boolean | null
          verify_safety_numbers: boolean | null
          video_caption_language: string | null
          video_default_filter: string | null
          video_default_virtual_bg: string | null
          video_show_captions: boolean | null
          voice_allow_clone: boolean | null
          voice_auto_transcribe: boolean | null
          voice_background_filter_strength: number | null
          voice_clarity_boost: boolean | null
          voice_playback_speed: number | null
          voice_show_waveform: boolean | null
          warn_on_key_change: boolean | null
          website: string | null
          who_can_add_to_groups: string | null
          who_can_call_me: string | null
          who_can_message: string | null
          wifi_only_backups: boolean | null
          wiki_default_role: string | null
          work_days: number[] | null
          work_hours_end: string | null
          work_hours_start: string | null
          workflow_quota: number | null
          zodiac_sign: string | null
        }
        Relationships: []
      }
      shown_messages: {
        Row: {
          alt_text: string | null
          bookmarked: boolean | null
          client_metadata: Json | null
          content: string | null
          conversation_id: string | null
          created_at: string | null
          delayed_until: string | null
          edited_at: string | null
          expire_after_read_seconds: number | null
          expires_at: string | null
          forward_count: number | null
          forwarded_from: string | null
          id: string | null
          is_exclusive: boolean | null
          is_forwarded: boolean | null
          is_important: boolean | null
          is_secret: boolean | null
          is_system: boolean | null
          media_name: string | null
          media_type: string | null
          media_url: string | null
          parent_thread_id: string | null
          reply_to_id: string | null
          sender_id: string | null
          subtype: string | null
          thread_count: number | null
          thread_root_id: string | null
          view_once: boolean | null
          view_once_opens: number | null
        }
        Insert: {
          alt_text?: string | null
          bookmarked?: boolean | null
          client_metadata?: Json | null
          content?: string | null
          conversation_id?: string | null
          created_at?: string | null
          delayed_until?: string | null
          edited_at?: string | null
          expire_after_read_seconds?: number | null
          expires_at?: string | null
          forward_count?: number | null
          forwarded_from?: string | null
          id?: string | null
          is_exclusive?: boolean | null
          is_forwarded?: boolean | null
          is_important?: boolean | null
          is_secret?: boolean | null
          is_system?: boolean | null
          media_name?: string | null
          media_type?: string | null
          media_url?: string | null
          parent_thread_id?: string | null
          reply_to_id?: string | null
          sender_id?: string | null
          subtype?: string | null
          thread_count?: number | null
          thread_root_id?: string | null
          view_once?: boolean | null
          view_once_opens?: number | null
        }
        Update: {
          alt_text?: string | null
          bookmarked?: boolean | null
          client_metadata?: Json | null
          content?: string | null
          conversation_id?: string | null
          created_at?: string | null
          delayed_until?: string | null
          edited_at?: string | null
          expire_after_read_seconds?: number | null
          expires_at?: string | null
          forward_count?: number | null
          forwarded_from?: string | null
          id?: string | null
          is_exclusive?: boolean | null
          is_forwarded?: boolean | null
          is_important?: boolean | null
          is_secret?: boolean | null
          is_system?: boolean | null
          media_name?: string | null
          media_type?: string | null
          media_url?: string | null
          parent_thread_id?: string | null
          reply_to_id?: string | null
          sender_id?: string | null
          subtype?: string | null
          thread_count?: number | null
          thread_root_id?: string | null
          view_once?: boolean | null
          view_once_opens?: number | null
        }
        Relationships: [
          {
            foreignKeyName: "messages_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversation_invites"
            referencedColumns: ["conversation_id"]
          },
          {
            foreignKeyName: "messages_conversation_id_fkey"
            columns: ["conversation_id"]
            referencedRelation: "conversations"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "messages_parent_thread_id_fkey"
            columns: ["parent_thread_id"]
            referencedRelation: "message_threads"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "messages_reply_to_id_fkey"
            columns: ["reply_to_id"]
            referencedRelation: "messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "messages_reply_to_id_fkey"
            columns: ["reply_to_id"]
            referencedRelation: "shown_messages"
            referencedColumns: ["id"]
          },
          {
            foreignKeyName: "messages_sender_id_fkey"
            columns: ["sender_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
      stripe_transactions: {
        Row: {
          amount: number | null
          created_at: string | null
          currency: string | null
          problem: string | null
          reference: string | null
          status: string | null
          user_id: string | null
        }
        Insert: {
          amount?: number | null
          created_at?: string | null
          currency?: string | null
          problem?: string | null
          reference?: string | null
          status?: string | null
          user_id?: string | null
        }
        Update: {
          amount?: number | null
          created_at?: string | null
          currency?: string | null
          problem?: string | null
          reference?: string | null
          status?: string | null
          user_id?: string | null
        }
        Relationships: [
          {
            foreignKeyName: "top_ups_user_id_fkey"
            columns: ["user_id"]
            referencedRelation: "users"
            referencedColumns: ["id"]
          },
        ]
      }
    }
    Functions: {
      aal: { Args: Record<PropertyKey, never>; Returns: string }
      accept_terms: {
        Args: { p_build?: number; p_platform?: string; p_version: string }
        Returns: undefined
      }
      acknowledge_warnings: { Args: { p_ids: string[] }; Returns: undefined }
      add_bot_to_chat: {
        Args: { p_bot: string; p_conversation: string }
        Returns: undefined
      }
      add_checklist_item: {
        Args: { p_checklist_id: string; p_item_id?: string; p_text: string }
        Returns: Json
      }
      add_poll_option: {
        Args: { p_poll_id: string; p_text: string }
        Returns: Json
      }
      add_step_reminder: { Args: { config: Json }; Returns: string }
      add_step_task: { Args: { config: Json }; Returns: string }
      admit_to_dm: {
        Args: {
          chat: Database["public"]["Tables"]["conversations"]["Row"]
          person: string
        }
        Returns: undefined
      }
      ads_for_me: {
        Args: Record<PropertyKey, never>
        Returns: {
          ad_id: string
        }[]
      }
      announce: {
        Args: {
          p_body: string
          p_title: string
          p_topic: string
          p_url?: string
        }
        Returns: undefined
      }
      announce_call: { Args: { p_call: string }; Returns: string }
      announce_numbers: { Args: { p_numbers: string[] }; Returns: undefined }
      announce_room: { Args: { p_room: string }; Returns: undefined }
      answer_call: {
        Args: { p_call: string; p_device: string }
        Returns: string
      }
      answer_data_request: {
        Args: { p_request: string; p_status: string }
        Returns: undefined
      }
      answer_fits: {
        Args: {
          answer: string
          question: Database["public"]["Tables"]["form_questions"]["Row"]
          ticked: string[]
        }
        Returns: boolean
      }
      archive_empty_chats: { Args: Record<PropertyKey, never>; Returns: number }
      are_blocked: { Args: { a: string; b: string }; Returns: boolean }
      audiences_of: { Args: { p_owner: string }; Returns: string[] }
      auth_session_ended: { Args: Record<PropertyKey, never>; Returns: boolean }
      back_campaign: {
        Args: {
          p_anonymous?: boolean
          p_campaign: string
          p_coins: number
          p_id?: string
          p_message?: string
        }
        Returns: undefined
      }
      ban_user: {
        Args: { p_days?: number; p_reason: string; p_user: string }
        Returns: string
      }
      banned_from: {
        Args: { conversation: string; person: string }
        Returns: boolean
      }
      begin_top_up: {
        Args: {
          p_amount: number
          p_currency: string
          p_provider: string
          p_user: string
        }
        Returns: string
      }
      bot_answer: {
        Args: { p_asker: string; p_bot: string; p_command: string }
        Returns: string
      }
      bot_refusal: {
        Args: {
          bot: Database["public"]["Tables"]["bots"]["Row"]
          conversation: string
        }
        Returns: string
      }
      bump_forward_count: { Args: { msg: string }; Returns: undefined }
      bump_profile_view: { Args: { target: string }; Returns: undefined }
      buy_profile_boost: {
        Args: { p_id?: string; p_package: string }
        Returns: string
      }
      call_refusal: {
        Args: { callee: string; conversation: string }
        Returns: string
      }
      can_call: {
        Args: { callee: string; conversation: string }
        Returns: boolean
      }
      can_go_live: { Args: { conversation: string }; Returns: boolean }
      can_pin_in_conversation: {
        Args: { conv: string; uid: string }
        Returns: boolean
      }
      can_post: { Args: { conversation: string }; Returns: boolean }
      cancel_tier_subscription: {
        Args: { p_creator: string }
        Returns: undefined
      }
      chat_facts: { Args: { conv: string; seen?: string }; Returns: Json }
      chat_list_state: {
        Args: Record<PropertyKey, never>
        Returns: {
          conversation_id: string
          counted_to: string
          live: string
          preview_hidden: boolean
          reaction_count: number
          reaction_emoji: string
          removed: boolean
          unread_count: number
          visible_preview: string
        }[]
      }
      chat_mentions: {
        Args: { conv: string; seen?: string[]; since: string }
        Returns: {
          created_at: string
          id: string
        }[]
      }
      chat_notice_facts: { Args: { p_conversation: string }; Returns: Json }
      chat_partner_facts: { Args: { conv: string }; Returns: Json }
      chats_of_bot: {
        Args: { bot: Database["public"]["Tables"]["bots"]["Row"] }
        Returns: {
          conversation_id: string
          name: string
          type: string
        }[]
      }
      chats_to_follow: { Args: Record<PropertyKey, never>; Returns: string[] }
      chats_with: {
        Args: { p_other: string; p_owner: string }
        Returns: boolean
      }
      check_device_session: {
        Args: {
          p_app_version?: string
          p_device_id: string
          p_label?: string
          p_platform?: string
          p_push_token?: string
        }
        Returns: string
      }
      check_request: { Args: Record<PropertyKey, never>; Returns: undefined }
      checklist_view: {
        Args: { list: Database["public"]["Tables"]["checklists"]["Row"] }
        Returns: Json
      }
      clear_all_chats_for_me: {
        Args: Record<PropertyKey, never>
        Returns: number
      }
      clear_history_for_everyone: { Args: { conv: string }; Returns: undefined }
      clear_history_for_me: { Args: { conv: string }; Returns: undefined }
      clear_nearby_location: {
        Args: Record<PropertyKey, never>
        Returns: undefined
      }
      close_governance_proposal: {
        Args: { p_proposal: string }
        Returns: undefined
      }
      close_poll: { Args: { p_poll_id: string }; Returns: Json }
      close_report: {
        Args: {
          p_outcome: string
          p_remove_message?: boolean
          p_report: string
        }
        Returns: undefined
      }
      close_room: {
        Args: { p_by?: string; p_room: string }
        Returns: undefined
      }
      community_linked_chats: {
        Args: { cid: string }
        Returns: {
          avatar_url: string
          conversation_id: string
          is_member: boolean
          joinable: boolean
          member_count: number
          name: string
          type: string
        }[]
      }
      containing: { Args: { words: string }; Returns: string }
      conversation_member_count: { Args: { conv_id: string }; Returns: number }
      count_lookups: { Args: { p_numbers: number }; Returns: undefined }
      count_unread: {
        Args: {
          member: Database["public"]["Tables"]["conv_members"]["Row"]
          p_until: string
        }
        Returns: string
      }
      course_learner_count: {
        Args: { "": Database["public"]["Tables"]["courses"]["Row"] }
        Returns: {
          error: true
        } & "the function public.course_learner_count with parameter or with a single unnamed json/jsonb parameter, but no matches were found in the schema cache"
      }
      course_lesson_count: {
        Args: { "": Database["public"]["Tables"]["courses"]["Row"] }
        Returns: {
          error: true
        } & "the function public.course_lesson_count with parameter or with a single unnamed json/jsonb parameter, but no matches were found in the schema cache"
      }
      create_bot: {
        Args: {
          p_avatar_url?: string
          p_description?: string
          p_name: string
          p_owner: string
          p_username: string
        }
        Returns: {
          active: boolean
          avatar_url: string | null
          created_at: string
          description: string | null
          id: string
          name: string
          owner_id: string
          user_id: string
          username: string
        }
        SetofOptions: {
          from: "*"
          to: "bots"
          isOneToOne: true
          isSetofReturn: false
        }
      }
      create_paid_post: {
        Args: {
          p_body: string
          p_conversation: string
          p_media_name?: string
          p_media_type?: string
          p_media_url?: string
          p_message_id?: string
          p_price?: number
          p_teaser: string
        }
        Returns: string
      }
      create_reach_ad: {
        Args: {
          p_body?: string
          p_cta_url?: string
          p_id?: string
          p_image_url?: string
          p_kind: string
          p_price_text?: string
          p_reach: number
          p_title: string
        }
        Returns: string
      }
      creator_public_stats: {
        Args: { p_creator: string }
        Returns: {
          subscriber_count: number
        }[]
      }
      credit_top_up: {
        Args: {
          p_amount: number
          p_currency: string
          p_provider: string
          p_reference: string
        }
        Returns: undefined
      }
      decline_call: {
        Args: { p_busy?: boolean; p_call: string }
        Returns: undefined
      }
      delete_chat_for_everyone: { Args: { conv: string }; Returns: undefined }
      delete_chat_for_me: { Args: { conv: string }; Returns: undefined }
      delete_form_response: { Args: { p_response: string }; Returns: undefined }
      delete_gallery_story: { Args: { p_story: string }; Returns: undefined }
      delete_my_account: {
        Args: Record<PropertyKey, never>
        Returns: undefined
      }
      discover_for_you: {
        Args: { p_limit?: number }
        Returns: {
          avatar_url: string
          id: string
          kind: string
          matched: string[]
          members: number
          reason: string
          starts_at: string
          title: string
        }[]
      }
      discover_trending: {
        Args: { p_days?: number; p_limit?: number }
        Returns: {
          avatar_url: string
          id: string
          joined: boolean
          kind: string
          recent_joins: number
          recent_posts: number
          starts_at: string
          title: string
        }[]
      }
      dispatch_my_scheduled_messages: {
        Args: Record<PropertyKey, never>
        Returns: number
      }
      dm_key: { Args: { a: string; b: string }; Returns: string }
      dm_refusal: {
        Args: { recipient: string; sender: string }
        Returns: string
      }
      drive_has_room: { Args: { p_metadata: Json }; Returns: boolean }
      drive_used_bytes: { Args: Record<PropertyKey, never>; Returns: number }
      end_call: { Args: { p_call: string }; Returns: undefined }
      end_deserted_calls: {
        Args: Record<PropertyKey, never>
        Returns: undefined
      }
      end_deserted_rooms: {
        Args: Record<PropertyKey, never>
        Returns: undefined
      }
      end_device_sessions: { Args: { p_ids: string[] }; Returns: number }
      end_inactive_sessions: {
        Args: Record<PropertyKey, never>
        Returns: number
      }
      end_room: { Args: { p_room: string }; Returns: undefined }
      event_invite_candidates: {
        Args: { p_event: string }
        Returns: {
          avatar_url: string
          can_invite: boolean
          display_name: string
          id: string
          status: string
          username: string
        }[]
      }
      event_status_of: { Args: { rsvp: string }; Returns: string }
      exported_columns: { Args: { p_table: unknown }; Returns: string }
      expression_for: { Args: { p_words: string }; Returns: string }
      files_named: {
        Args: { p_columns: string[]; p_row: Json }
        Returns: string[]
      }
      files_shared_with_me: {
        Args: Record<PropertyKey, never>
        Returns: {
          file_id: string
          url: string
        }[]
      }
      find_invite: {
        Args: { p_token: string }
        Returns: {
          conversation_id: string
          link_id: string
          requires_approval: boolean
          status: string
        }[]
      }
      find_messages: {
        Args: {
          p_before: string
          p_chats: string[]
          p_count: number
          p_words: string
        }
        Returns: string[]
      }
      find_registered_contacts: {
        Args: { phone_numbers: string[] }
        Returns: {
          avatar_url: string
          display_name: string
          id: string
          phone: string
          username: string
        }[]
      }
      finish_call: {
        Args: { p_at?: string; p_call: string; p_unanswered: string }
        Returns: undefined
      }
      fire_reminders: { Args: Record<PropertyKey, never>; Returns: number }
      forget_age_rejections: {
        Args: Record<PropertyKey, never>
        Returns: undefined
      }
      forget_announced_numbers: {
        Args: Record<PropertyKey, never>
        Returns: undefined
      }
      forget_daily_uses: {
        Args: Record<PropertyKey, never>
        Returns: undefined
      }
      forget_ended_places: {
        Args: Record<PropertyKey, never>
        Returns: undefined
      }
      forget_live_events: {
        Args: Record<PropertyKey, never>
        Returns: undefined
      }
      forget_old_areas: { Args: Record<PropertyKey, never>; Returns: undefined }
      forget_stray_drive_files: {
        Args: Record<PropertyKey, never>
        Returns: undefined
      }
      forget_unnamed_files: {
        Args: Record<PropertyKey, never>
        Returns: undefined
      }
      forget_unnamed_uploads: {
        Args: Record<PropertyKey, never>
        Returns: undefined
      }
      forget_view_once_media: {
        Args: Record<PropertyKey, never>
        Returns: undefined
      }
      game_leaderboard: {
        Args: { p_drel?: string; p_game: string; p_limit?: number }
        Returns: {
          avatar_url: string
          best_score: number
          display_name: string
          draws: number
          handle: string
          losses: number
          user_id: string
          username: string
          wins: number
        }[]
      }
      game_totals: {
        Args: { p_drel: string; p_game: string; p_limit: number }
        Returns: {
          best_score: number
          draws: number
          losses: number
          place: number
          user_id: string
          wins: number
        }[]
      }
      get_checklists_for_messages: {
        Args: { p_message_ids: string[] }
        Returns: Json
      }
      get_form_for_fill: { Args: { p_form: string }; Returns: Json }
      get_link_preview: {
        Args: { p_url: string }
        Returns: {
          description: string
          fetched_at: string
          image_url: string
          ok: boolean
          site_name: string
          title: string
          url: string
        }[]
      }
      get_or_create_dm: { Args: { other_user: string }; Returns: string }
      get_paid_post: { Args: { p_message: string }; Returns: Json }
      get_poll_views: { Args: { p_poll_ids: string[] }; Returns: Json }
      give_coins: {
        Args: {
          p_coins: number
          p_conversation: string
          p_gift: Database["public"]["Tables"]["gifts"]["Row"]
          p_id: string
          p_note: string
          p_recipient: string
          p_stream: string
        }
        Returns: undefined
      }
      give_wellness_consent: { Args: { p_version: string }; Returns: undefined }
      go_live: {
        Args: { p_access: string; p_price?: number; p_title: string }
        Returns: string
      }
      grant_ad_reach: {
        Args: { p_reach: number; p_user: string }
        Returns: undefined
      }
      grant_coins: {
        Args: { p_coins: number; p_note?: string; p_user: string }
        Returns: undefined
      }
      group_audit_log: {
        Args: {
          p_before_at?: string
          p_before_id?: number
          p_category?: string
          p_conv: string
          p_limit?: number
          p_user?: string
        }
        Returns: {
          action: string
          actor_avatar: string
          actor_id: string
          actor_name: string
          at: string
          category: string
          conv_type: string
          id: number
          meta: Json
          target_avatar: string
          target_id: string
          target_name: string
        }[]
      }
      group_audit_people: {
        Args: { p_conv: string }
        Returns: {
          avatar_url: string
          count: number
          id: string
          name: string
        }[]
      }
      group_size: {
        Args: { mine: Database["public"]["Views"]["my_conv_members"]["Row"] }
        Returns: number
      }
      group_stats: {
        Args: { p_conv: string; p_tz_offset_min?: number }
        Returns: Json
      }
      has_accepted_terms: { Args: { p_version: string }; Returns: boolean }
      has_answered_form: { Args: { p_form: string }; Returns: boolean }
      has_confirmed_number: {
        Args: { p_digits: string; p_user: string }
        Returns: boolean
      }
      has_room_for: { Args: { p_metadata: Json }; Returns: boolean }
      hears_music_of: { Args: { p_owner: string }; Returns: boolean }
      holder_of_number: {
        Args: { p_number: string }
        Returns: {
          confirmed: boolean
          id: string
        }[]
      }
      holds_word: {
        Args: { p_text: string; p_words: string[] }
        Returns: boolean
      }
      i_share_chat_with: { Args: { p_user: string }; Returns: boolean }
      invite_to_event: {
        Args: { p_event: string; p_user_ids: string[] }
        Returns: {
          conversation_id: string
          result: string
          user_id: string
        }[]
      }
      invite_token: { Args: Record<PropertyKey, never>; Returns: string }
      is_contact: {
        Args: { p_other: string; p_owner: string }
        Returns: boolean
      }
      is_conv_admin: { Args: { conversation: string }; Returns: boolean }
      is_conv_member: { Args: { conversation: string }; Returns: boolean }
      is_deleting: { Args: Record<PropertyKey, never>; Returns: boolean }
      is_kept_by_call: {
        Args: { person: Database["public"]["Tables"]["users"]["Row"] }
        Returns: boolean
      }
      is_open_to_all: {
        Args: { chat: Database["public"]["Tables"]["conversations"]["Row"] }
        Returns: boolean
      }
      is_poll_closed: {
        Args: { poll: Database["public"]["Tables"]["polls"]["Row"] }
        Returns: boolean
      }
      is_searchable: {
        Args: { m: Database["public"]["Tables"]["messages"]["Row"] }
        Returns: boolean
      }
      is_shut_out: { Args: { conv: string }; Returns: boolean }
      issue_clap_total: {
        Args: { "": Database["public"]["Tables"]["newsletter_issues"]["Row"] }
        Returns: {
          error: true
        } & "the function public.issue_clap_total with parameter or with a single unnamed json/jsonb parameter, but no matches were found in the schema cache"
      }
      issue_opening: {
        Args: { "": Database["public"]["Tables"]["newsletter_issues"]["Row"] }
        Returns: {
          error: true
        } & "the function public.issue_opening with parameter or with a single unnamed json/jsonb parameter, but no matches were found in the schema cache"
      }
      join_by_invite: { Args: { p_token: string }; Returns: Json }
      join_conversation_by_token: { Args: { token: string }; Returns: string }
      join_public_chat: { Args: { conv: string }; Returns: string }
      join_refusal: {
        Args: {
          chat: Database["public"]["Tables"]["conversations"]["Row"]
          person: string
        }
        Returns: string
      }
      join_room: {
        Args: { p_device: string; p_invite?: string; p_room: string }
        Returns: string
      }
      json_fits: { Args: { p_bytes: number; p_value: Json }; Returns: boolean }
      keep_call: { Args: { p_call: string }; Returns: undefined }
      learn_finish_course: { Args: { p_course: string }; Returns: Json }
      learn_move_lesson: {
        Args: { p_dir: number; p_lesson: string }
        Returns: undefined
      }
      learn_quiz_questions: {
        Args: { p_course: string }
        Returns: {
          options: string[]
          pass_score: number
          prompt: string
          q_position: number
          question_id: string
          quiz_id: string
          quiz_title: string
        }[]
      }
      learn_submit_quiz: {
        Args: { p_answers: number[]; p_course: string }
        Returns: Json
      }
      leave_room: {
        Args: { p_device: string; p_room: string }
        Returns: undefined
      }
      lift_bans: { Args: { p_user: string }; Returns: number }
      list_fits: {
        Args: { p_count: number; p_length?: number; p_list: unknown }
        Returns: boolean
      }
      list_form_responses: { Args: { p_form: string }; Returns: Json }
      list_rooms: {
        Args: { p_kind: string }
        Returns: {
          host_avatar: string
          host_name: string
          id: string
          invite_only: boolean
          people: number
          title: string
        }[]
      }
      live_status_of: {
        Args: { person: Database["public"]["Tables"]["users"]["Row"] }
        Returns: Json
      }
      local_time: { Args: { p_timezone: string }; Returns: string }
      lock_wallets: {
        Args: { p_one: string; p_other: string }
        Returns: undefined
      }
      locked_rows_condition: {
        Args: { p_depth?: number; p_table: unknown }
        Returns: string
      }
      log_activity: {
        Args: {
          p_actor: string
          p_body: string
          p_conversation?: string
          p_kind: string
          p_message?: string
          p_user: string
        }
        Returns: undefined
      }
      log_group_action: {
        Args: {
          p_action: string
          p_actor?: string
          p_conv: string
          p_meta?: Json
          p_target?: string
        }
        Returns: undefined
      }
      logged_preview: {
        Args: { message: Database["public"]["Tables"]["messages"]["Row"] }
        Returns: string
      }
      make_offer: {
        Args: { p_listing: string; p_message?: string; p_price: number }
        Returns: undefined
      }
      make_recovery_codes: { Args: { p_user: string }; Returns: string[] }
      mark_all_chats_read: {
        Args: Record<PropertyKey, never>
        Returns: undefined
      }
      mark_chat_read: {
        Args: { conv: string; upto?: string }
        Returns: undefined
      }
      mark_chat_unread_from: {
        Args: { before: string; conv: string }
        Returns: undefined
      }
      mark_listing_sold: {
        Args: { p_buyer?: string; p_listing: string }
        Returns: undefined
      }
      market_seller_stats: {
        Args: { p_seller: string }
        Returns: {
          active_count: number
          rating_avg: number
          rating_count: number
          sold_count: number
        }[]
      }
      may_ask_to_join: { Args: { conversation: string }; Returns: boolean }
      may_deal: { Args: { p_one: string; p_other: string }; Returns: boolean }
      may_enter: { Args: Record<PropertyKey, never>; Returns: boolean }
      may_handle_push_token: { Args: { p_token: string }; Returns: boolean }
      may_join_channel: { Args: { topic: string }; Returns: boolean }
      may_join_room_channel: { Args: { topic: string }; Returns: boolean }
      may_know: {
        Args: { p_person: string; p_viewer: string }
        Returns: boolean
      }
      may_reach: {
        Args: { p_audience: string; p_other: string; p_owner: string }
        Returns: boolean
      }
      may_read_calendar: { Args: { p_user: string }; Returns: boolean }
      may_read_course: { Args: { p_course: string }; Returns: boolean }
      may_read_event: {
        Args: {
          happening: Database["public"]["Tables"]["events"]["Row"]
          person: string
        }
        Returns: boolean
      }
      may_remove_member: {
        Args: { conversation: string; member: string; member_role: string }
        Returns: boolean
      }
      may_see: {
        Args: { p_audience: string; p_owner: string }
        Returns: boolean
      }
      may_send_to_channel: { Args: { topic: string }; Returns: boolean }
      may_set_role: {
        Args: { conversation: string; member: string }
        Returns: boolean
      }
      may_watch: { Args: { p_stream: string }; Returns: boolean }
      message_notes: {
        Args: { p_message: string }
        Returns: {
          note: Json
          user_id: string
        }[]
      }
      message_preview: {
        Args: { message: Database["public"]["Tables"]["messages"]["Row"] }
        Returns: string
      }
      messages_fitting: {
        Args: { p_before: string; p_chats: string[]; p_words: string }
        Returns: {
          created_at: string
          id: string
        }[]
      }
      moderate_room: {
        Args: { p_action: string; p_room: string; p_user: string }
        Returns: undefined
      }
      move_coins: {
        Args: {
          p_delta: number
          p_kind: string
          p_note?: string
          p_user: string
        }
        Returns: undefined
      }
      my_admin_conversations: {
        Args: Record<PropertyKey, never>
        Returns: {
          conversation_id: string
          owner_id: string
        }[]
      }
      my_auth_session: { Args: Record<PropertyKey, never>; Returns: string }
      my_bot_chats: {
        Args: { p_bot: string }
        Returns: {
          conversation_id: string
          name: string
          type: string
        }[]
      }
      my_bought_listings: {
        Args: Record<PropertyKey, never>
        Returns: {
          product_id: string
        }[]
      }
      my_chat_notes: { Args: Record<PropertyKey, never>; Returns: Json }
      my_communities: {
        Args: Record<PropertyKey, never>
        Returns: {
          community_id: string
          is_admin: boolean
          is_owner: boolean
        }[]
      }
      my_conversations: {
        Args: Record<PropertyKey, never>
        Returns: {
          conversation_id: string
        }[]
      }
      my_data: { Args: Record<PropertyKey, never>; Returns: Json }
      my_documents: {
        Args: Record<PropertyKey, never>
        Returns: {
          document_id: string
          role: string
        }[]
      }
      my_drive_folders: {
        Args: Record<PropertyKey, never>
        Returns: {
          folder_id: string
        }[]
      }
      my_files: { Args: Record<PropertyKey, never>; Returns: Json }
      my_inbox: {
        Args: { archived?: boolean; lim?: number; skip?: number }
        Returns: {
          archived_at: string | null
          conversation_id: string | null
          folder_id: string | null
          joined_at: string | null
          last_mention_at: string | null
          last_read_at: string | null
          marked_unread: boolean | null
          muted_until: string | null
          pinned_at: string | null
          removed_at: string | null
          role: string | null
          seen_at: string | null
          user_id: string | null
          wallpaper: string | null
        }[]
        SetofOptions: {
          from: "*"
          to: "my_conv_members"
          isOneToOne: false
          isSetofReturn: true
        }
      }
      my_member_lists: {
        Args: Record<PropertyKey, never>
        Returns: {
          conversation_id: string
          everyone_listed: boolean
        }[]
      }
      my_newsletters: {
        Args: Record<PropertyKey, never>
        Returns: {
          newsletter_id: string
          written: boolean
        }[]
      }
      my_notice_facts: { Args: Record<PropertyKey, never>; Returns: Json }
      my_orders: {
        Args: Record<PropertyKey, never>
        Returns: {
          order_id: string
        }[]
      }
      my_orgs: {
        Args: Record<PropertyKey, never>
        Returns: {
          is_active: boolean
          manages: boolean
          org_id: string
        }[]
      }
      my_profile_row: {
        Args: Record<PropertyKey, never>
        Returns: {
          a11y_always_show_captions: boolean | null
          a11y_caption_size: string | null
          a11y_color_palette: string | null
          a11y_high_contrast: boolean | null
          a11y_larger_touch_targets: boolean | null
          a11y_reduce_motion: boolean | null
          a11y_reduce_transparency: boolean | null
          a11y_screen_reader_hints: boolean | null
          a11y_speak_incoming: boolean | null
          a11y_voice_control: boolean | null
          accent_color_pref: string | null
          account_status: string | null
          active_org_id: string | null
          active_theme_id: string | null
          ai_auto_summarize_threads: boolean | null
          ai_communication_style: string | null
          ai_features_enabled: boolean | null
          ai_monthly_token_quota: number | null
          ai_smart_replies: boolean | null
          ai_tone_preset: string | null
          ai_translate_preference: string | null
          allow_automation: boolean | null
          allow_event_invites_from: string | null
          allow_external_link_unfurls: boolean | null
          allow_friend_suggestions: boolean | null
          allow_gift_messages: boolean | null
          allow_nearby: boolean | null
          allow_payment_requests_from: string | null
          allow_polls_in_dms: boolean | null
          allow_tips: boolean | null
          animated_reactions: boolean | null
          anonymous_in_groups: boolean | null
          app_language: string | null
          archive_on_swipe: boolean | null
          auto_clear_media_days: number | null
          auto_download_cellular: boolean | null
          auto_download_wifi: boolean | null
          auto_save_to_gallery: boolean | null
          auto_signout_inactive_days: number | null
          auto_status_after_inactive_minutes: number | null
          auto_status_based_on_calendar: boolean | null
          auto_status_in_call: boolean | null
          availability_emoji: string | null
          availability_expires_at: string | null
          availability_message: string | null
          availability_status: string | null
          avatar_url: string | null
          background_pack_id: string | null
          backups_enabled: boolean | null
          badges: string[] | null
          bio: string | null
          birthday: string | null
          block_screenshots: boolean | null
          bubble_style: string | null
          business_category: string | null
          business_hours: Json | null
          cache_limit_mb: number | null
          calendar_sync_enabled: boolean | null
          call_auto_gain: boolean | null
          call_camera_default: string | null
          call_data_saver: boolean | null
          call_echo_cancellation: boolean | null
          call_low_light_enhance: boolean | null
          call_max_duration_minutes: number | null
          call_noise_suppression: boolean | null
          call_p2p: string | null
          call_portrait_mode: boolean | null
          call_quality: string | null
          call_record_consent_required: boolean | null
          call_ringtone_choice: string | null
          call_screen_blur: boolean | null
          call_show_quality_stats: boolean | null
          call_speaker_default: boolean | null
          call_waiting_enabled: boolean | null
          channel_default_notify: string | null
          chat_density: string | null
          clear_cache_on_logout: boolean | null
          compact_inbox: boolean | null
          company: string | null
          composer_attach_default: string | null
          composer_send_voice_on_hold: boolean | null
          composer_show_attach_button: boolean | null
          composer_show_emoji_picker: boolean | null
          composer_show_gif_picker: boolean | null
          composer_show_location: boolean | null
          composer_show_mention_hints: boolean | null
          composer_show_polls: boolean | null
          composer_show_stickers_tab: boolean | null
          composer_show_voice_button: boolean | null
          compress_above_mb: number | null
          confirm_send_large_group_threshold: number | null
          cover_url: string | null
          created_at: string | null
          critical_alerts_enabled: boolean | null
          custom_reactions_enabled: boolean | null
          daily_activity_goal_minutes: number | null
          dark_mode_pref: string | null
          date_format: string | null
          default_file_visibility: string | null
          delete_after_view_default: boolean | null
          delete_inactive_after_months: number | null
          discover_region: string | null
          discoverable_by_email: boolean | null
          discoverable_by_phone: boolean | null
          display_name: string | null
          dnd_end_minute: number | null
          dnd_start_minute: number | null
          double_tap_emoji: string | null
          drafts_retention_days: number | null
          e2e_enabled: boolean | null
          emoji_skin_tone: string | null
          enter_to_send_on_web: boolean | null
          exclude_from_indexing: boolean | null
          first_day_of_week: number | null
          font_pack_id: string | null
          format_markdown: boolean | null
          forward_secrecy_enabled: boolean | null
          group_default_notify: string | null
          haptic_on_failed_send: boolean | null
          haptic_on_send: boolean | null
          hide_forward_count: boolean | null
          hide_from_search: boolean | null
          hide_link_previews: boolean | null
          hide_notification_preview: boolean | null
          hide_online_status: boolean | null
          hide_typing_indicator: boolean | null
          holiday_calendar: string | null
          id: string | null
          in_call_until: string | null
          interests: string[] | null
          is_bot: boolean | null
          keep_originals: boolean | null
          languages_spoken: string[] | null
          last_backup_at: string | null
          last_backup_size_bytes: number | null
          last_seen: string | null
          last_seen_to: string | null
          live_status: Json | null
          location_city: string | null
          location_country: string | null
          location_share_default: string | null
          location_share_max_minutes: number | null
          low_data_mode: boolean | null
          mark_read_on_focus: boolean | null
          mark_read_on_react: boolean | null
          mark_read_on_reply: boolean | null
          mark_read_on_scroll: boolean | null
          mask_phone_in_calls: boolean | null
          measurement_system: string | null
          media_quality: string | null
          message_tone_id: string | null
          monthly_message_limit: number | null
          muted_keywords: string | null
          mutual_contacts_visible: boolean | null
          notify_bundle_count_only: boolean | null
          notify_during_call: boolean | null
          notify_first_message_only: boolean | null
          notify_group_summary: boolean | null
          notify_in_app_sound: boolean | null
          notify_in_app_vibration: boolean | null
          notify_inline_reply: boolean | null
          notify_led_color: string | null
          notify_mention_keywords: string[] | null
          notify_mentions_only: boolean | null
          notify_only_priority_senders: boolean | null
          notify_priority_keywords: string[] | null
          notify_replies_only: boolean | null
          notify_ringtone_volume: number | null
          notify_show_avatar: boolean | null
          notify_show_message_text: boolean | null
          notify_show_sender_name: boolean | null
          notify_silent_on_dnd: boolean | null
          notify_smart_summary: boolean | null
          notify_weekdays_only: boolean | null
          number_format: string | null
          occupation: string | null
          onboarded_at: string | null
          org_invite_email: string | null
          own_availability_emoji: string | null
          own_availability_message: string | null
          own_availability_status: string | null
          own_avatar_url: string | null
          own_bio: string | null
          own_birthday: string | null
          own_last_seen: string | null
          payment_currency: string | null
          personalize_with_history: boolean | null
          phone: string | null
          play_send_sound: boolean | null
          prefer_rtl_layout: boolean | null
          preferred_currency: string | null
          profile_emoji: string | null
          profile_theme_color: string | null
          profile_views_count: number | null
          profile_views_visible: boolean | null
          pronouns: string | null
          push_priority: string | null
          quick_reactions: string[] | null
          reaction_count_visible: boolean | null
          reaction_sound_effects: boolean | null
          read_receipt_delay_seconds: number | null
          relationship_status: string | null
          require_contact_match: boolean | null
          ringtone_id: string | null
          save_voice_notes_to_files: boolean | null
          school: string | null
          sealed_sender_enabled: boolean | null
          search_history_enabled: boolean | null
          send_button_empty_action: string | null
          send_typing_indicator: boolean | null
          show_availability_to: string | null
          show_bio_to: string | null
          show_for_you_feed: boolean | null
          show_in_people_you_may_know: boolean | null
          show_last_seen: boolean | null
          show_link_previews_inline: boolean | null
          show_member_avatars_inline: boolean | null
          show_others_last_seen: boolean | null
          show_others_online: boolean | null
          show_others_read_receipts: boolean | null
          show_others_typing: boolean | null
          show_phone_to: string | null
          show_photo_to: string | null
          show_read_receipts: boolean | null
          show_story_gallery: boolean | null
          show_timestamps_always: boolean | null
          show_trending: boolean | null
          show_unread_count_badge: boolean | null
          silence_unknown_senders: boolean | null
          snooze_until: string | null
          social_links: Json | null
          spelling_locale: string | null
          status_text: string | null
          storage_quota_mb: number | null
          storage_used_mb: number | null
          story_audience: string | null
          super_reactions_enabled: boolean | null
          swipe_left_action: string | null
          swipe_right_action: string | null
          sync_paused: boolean | null
          sync_throttle_kbps: number | null
          text_size: string | null
          time_format: string | null
          timezone: string | null
          translate_incoming: boolean | null
          updated_at: string | null
          username: string | null
          verified: boolean | null
          verify_safety_numbers: boolean | null
          video_caption_language: string | null
          video_default_filter: string | null
          video_default_virtual_bg: string | null
          video_show_captions: boolean | null
          voice_allow_clone: boolean | null
          voice_auto_transcribe: boolean | null
          voice_background_filter_strength: number | null
          voice_clarity_boost: boolean | null
          voice_playback_speed: number | null
          voice_show_waveform: boolean | null
          warn_on_key_change: boolean | null
          website: string | null
          who_can_add_to_groups: string | null
          who_can_call_me: string | null
          who_can_message: string | null
          wifi_only_backups: boolean | null
          wiki_default_role: string | null
          work_days: number[] | null
          work_hours_end: string | null
          work_hours_start: string | null
          workflow_quota: number | null
          zodiac_sign: string | null
        }
        SetofOptions: {
          from: "*"
          to: "my_user"
          isOneToOne: true
          isSetofReturn: false
        }
      }
      my_projects: {
        Args: Record<PropertyKey, never>
        Returns: {
          project_id: string
          role: string
        }[]
      }
      my_rooms: {
        Args: Record<PropertyKey, never>
        Returns: {
          room_id: string
          seated: boolean
        }[]
      }
      my_sealed_rows: { Args: Record<PropertyKey, never>; Returns: Json }
      my_stories_in_view: {
        Args: Record<PropertyKey, never>
        Returns: {
          mine: boolean
          story_id: string
        }[]
      }
      my_taught_courses: {
        Args: Record<PropertyKey, never>
        Returns: {
          course_id: string
        }[]
      }
      my_trips: {
        Args: Record<PropertyKey, never>
        Returns: {
          organizes: boolean
          travels: boolean
          trip_id: string
        }[]
      }
      my_unread_to_sum_up: { Args: { p_message: string }; Returns: string }
      my_unsigned_rows: { Args: Record<PropertyKey, never>; Returns: Json }
      my_whiteboards: {
        Args: Record<PropertyKey, never>
        Returns: {
          role: string
          whiteboard_id: string
        }[]
      }
      my_wikis: {
        Args: Record<PropertyKey, never>
        Returns: {
          conversation_id: string
          moderates: boolean
          writes: boolean
        }[]
      }
      name_for: {
        Args: {
          p_viewer: string
          person: Database["public"]["Tables"]["users"]["Row"]
        }
        Returns: string
      }
      new_id: { Args: Record<PropertyKey, never>; Returns: string }
      newest_is_system: {
        Args: { mine: Database["public"]["Views"]["my_conv_members"]["Row"] }
        Returns: boolean
      }
      newsletter_issue_count: {
        Args: { "": Database["public"]["Tables"]["newsletters"]["Row"] }
        Returns: {
          error: true
        } & "the function public.newsletter_issue_count with parameter or with a single unnamed json/jsonb parameter, but no matches were found in the schema cache"
      }
      newsletter_subscriber_count: {
        Args: { "": Database["public"]["Tables"]["newsletters"]["Row"] }
        Returns: {
          error: true
        } & "the function public.newsletter_subscriber_count with parameter or with a single unnamed json/jsonb parameter, but no matches were found in the schema cache"
      }
      next_fire: {
        Args: {
          reminder: Database["public"]["Tables"]["recurring_reminders"]["Row"]
        }
        Returns: string
      }
      next_folder_place: { Args: Record<PropertyKey, never>; Returns: number }
      next_repeat: {
        Args: { anchor: string; every: string; zone: string }
        Returns: string
      }
      nl_clap: { Args: { p_issue: string }; Returns: Json }
      open_places: {
        Args: { p_since: string }
        Returns: {
          avatar_url: string
          familiar: boolean
          id: string
          joined: boolean
          kind: string
          members: number
          recent_joins: number
          recent_posts: number
          starts_at: string
          title: string
          words: string
        }[]
      }
      open_poll: {
        Args: { p_poll_id: string }
        Returns: {
          allow_add_options: boolean
          allow_multi: boolean
          allow_revote: boolean
          closed_at: string | null
          closes_at: string | null
          conversation_id: string
          correct_option_id: string | null
          creator_id: string
          explanation: string | null
          hide_results: boolean
          id: string
          is_anonymous: boolean
          is_quiz: boolean
          message_id: string
          question: string
          updated_at: string
        }
        SetofOptions: {
          from: "*"
          to: "polls"
          isOneToOne: true
          isSetofReturn: false
        }
      }
      open_reports: {
        Args: { p_limit?: number }
        Returns: {
          category: string
          conversation_id: string
          created_at: string
          earlier_warnings: number
          excerpt: string
          id: string
          message: string
          reason: string
          reporter: string
          target: string
          target_message_id: string
          target_user_id: string
        }[]
      }
      open_view_once: { Args: { msg: string }; Returns: undefined }
      own_bot: {
        Args: { p_bot: string }
        Returns: {
          active: boolean
          avatar_url: string | null
          created_at: string
          description: string | null
          id: string
          name: string
          owner_id: string
          user_id: string
          username: string
        }
        SetofOptions: {
          from: "*"
          to: "bots"
          isOneToOne: true
          isSetofReturn: false
        }
      }
      own_rows_condition: {
        Args: { p_depth?: number; p_table: unknown }
        Returns: string
      }
      pairs_of: { Args: { p_text: string }; Returns: string[] }
      pay_creator: {
        Args: {
          p_coins: number
          p_creator: string
          p_subscriber: string
          p_tier_name: string
        }
        Returns: undefined
      }
      peer_to_peer_allowed: { Args: { p_other: string }; Returns: boolean }
      people_nearby: {
        Args: { p_limit?: number; p_radius_km?: number }
        Returns: {
          avatar_url: string
          display_name: string
          distance_m: number
          id: string
          username: string
        }[]
      }
      people_you_may_know: {
        Args: { p_limit?: number }
        Returns: {
          avatar_url: string
          display_name: string
          has_number: boolean
          id: string
          mutual_contacts: number
          mutual_groups: number
          shared_interests: string[]
          username: string
          verified: boolean
        }[]
      }
      person_marks: {
        Args: { p_ids: string[] }
        Returns: {
          id: string
          live_status: Json
          verified: boolean
        }[]
      }
      pin_message: {
        Args: { p_conversation_id: string; p_message_id: string }
        Returns: undefined
      }
      pin_profile_gift: {
        Args: { p_pin: boolean; p_send: string }
        Returns: undefined
      }
      playlist_by_link: {
        Args: { p_id: string }
        Returns: {
          cover_url: string | null
          created_at: string
          description: string | null
          id: string
          is_public: boolean
          name: string
          owner_id: string
        }[]
        SetofOptions: {
          from: "*"
          to: "playlists"
          isOneToOne: false
          isSetofReturn: true
        }
      }
      poll_view: {
        Args: { poll: Database["public"]["Tables"]["polls"]["Row"] }
        Returns: Json
      }
      post_as_bot: {
        Args: { p_chat?: string; p_text: string; p_token_hash: string }
        Returns: string
      }
      post_as_me: {
        Args: { conversation: string; message?: string; words: string }
        Returns: string
      }
      post_refusal: {
        Args: { conversation: string; sender: string }
        Returns: string
      }
      preview_invite: { Args: { p_token: string }; Returns: Json }
      profile_details: {
        Args: { p_ids: string[] }
        Returns: {
          age: number
          avatar_url: string
          bio: string
          id: string
          last_seen: string
        }[]
      }
      profile_gifts: {
        Args: { p_limit?: number; p_user: string }
        Returns: Json
      }
      profile_mutuals: { Args: { p_user: string }; Returns: Json }
      profile_phones: {
        Args: { p_ids: string[] }
        Returns: {
          id: string
          phone: string
        }[]
      }
      profile_social: { Args: { p_user: string }; Returns: Json }
      public_channels: {
        Args: { before?: string; lim?: number }
        Returns: {
          avatar_url: string
          created_at: string
          description: string
          id: string
          is_subscribed: boolean
          name: string
          subscriber_count: number
        }[]
      }
      purge_expired_messages: {
        Args: Record<PropertyKey, never>
        Returns: number
      }
      queue_calendar_syncs: {
        Args: Record<PropertyKey, never>
        Returns: undefined
      }
      queue_push: {
        Args: { p_message: string; p_note?: Json; p_user?: string }
        Returns: undefined
      }
      read_birthday: { Args: { p_text: string }; Returns: string }
      readable_keys: {
        Args: { p_table: unknown }
        Returns: {
          is_part: boolean
          own: string
          parent: unknown
          theirs: string
        }[]
      }
      recent_stretch: {
        Args: { p_before: string; p_chats: string[]; p_depth: number }
        Returns: string
      }
      record_age_rejection: {
        Args: { p_dob: string; p_email: string }
        Returns: undefined
      }
      refresh_live_statuses: {
        Args: Record<PropertyKey, never>
        Returns: undefined
      }
      refresh_previews: {
        Args: { conversations: string[] }
        Returns: undefined
      }
      refund_ad: { Args: { p_ad: string }; Returns: undefined }
      remove_bot_from_chat: {
        Args: { p_bot: string; p_conversation: string }
        Returns: undefined
      }
      remove_chat_pin: {
        Args: { p_conversation: string; p_pin: string }
        Returns: Json
      }
      renew_tier_subscriptions: {
        Args: Record<PropertyKey, never>
        Returns: undefined
      }
      reorder_tracks: { Args: { p_track_ids: string[] }; Returns: undefined }
      require_announced: { Args: { p_numbers: string[] }; Returns: undefined }
      require_learner: { Args: { p_course: string }; Returns: undefined }
      resolve_dm: { Args: { other_user: string }; Returns: string }
      respond_game_invite: {
        Args: { p_accept: boolean; p_invite: string }
        Returns: undefined
      }
      respond_org_invite: {
        Args: { p_accept: boolean; p_org: string }
        Returns: undefined
      }
      review_ad: {
        Args: { p_ad: string; p_approve: boolean; p_reason?: string }
        Returns: undefined
      }
      revoke_device_session: { Args: { p_id: string }; Returns: undefined }
      revoke_other_device_sessions: {
        Args: { p_device_id: string }
        Returns: number
      }
      rings_too_often: {
        Args: { p_callee: string; p_caller: string }
        Returns: boolean
      }
      room_state: { Args: { p_device?: string; p_room: string }; Returns: Json }
      room_to_run: {
        Args: { p_room: string }
        Returns: {
          admins_only_speak: boolean
          announced: boolean
          conversation_id: string | null
          ended_at: string | null
          host_id: string
          id: string
          invite_only: boolean
          invite_token: string
          join_muted: boolean
          kind: string
          on_media_server: boolean
          started_at: string
          title: string | null
        }
        SetofOptions: {
          from: "*"
          to: "voice_rooms"
          isOneToOne: true
          isSetofReturn: false
        }
      }
      run_scheduled_jobs: {
        Args: Record<PropertyKey, never>
        Returns: undefined
      }
      run_workflow: {
        Args: { p_run?: string; p_workflow: string }
        Returns: Json
      }
      runs_room: {
        Args: {
          person: string
          room: Database["public"]["Tables"]["voice_rooms"]["Row"]
        }
        Returns: boolean
      }
      save_live_doc: {
        Args: {
          p_base?: string
          p_body: string
          p_doc: string
          p_force?: boolean
          p_restored_from?: string
          p_title: string
        }
        Returns: Json
      }
      search_chat: {
        Args: { conv: string; lim?: number; q: string }
        Returns: {
          alt_text: string | null
          bookmarked: boolean
          client_metadata: Json | null
          content: string | null
          conversation_id: string
          created_at: string
          delayed_until: string | null
          edited_at: string | null
          expire_after_read_seconds: number | null
          expires_at: string | null
          forward_count: number
          forwarded_from: string | null
          id: string
          is_exclusive: boolean
          is_forwarded: boolean
          is_important: boolean
          is_secret: boolean
          is_system: boolean
          media_name: string | null
          media_type: string | null
          media_url: string | null
          parent_thread_id: string | null
          reply_to_id: string | null
          sender_id: string | null
          subtype: string | null
          thread_count: number
          thread_root_id: string | null
          view_once: boolean
          view_once_opens: number
        }[]
        SetofOptions: {
          from: "*"
          to: "messages"
          isOneToOne: false
          isSetofReturn: true
        }
      }
      search_my_messages: {
        Args: { before?: string; kind?: string; lim?: number; q: string }
        Returns: {
          chat_title: string
          content: string
          conv_type: string
          conversation_id: string
          created_at: string
          id: string
          other_user_id: string
          sender_id: string
          sender_name: string
        }[]
      }
      search_public_chats: {
        Args: { lim?: number; q: string }
        Returns: {
          avatar_url: string
          description: string
          id: string
          is_member: boolean
          member_count: number
          name: string
          needs_approval: boolean
          type: string
        }[]
      }
      search_users: {
        Args: { p_limit?: number; p_query: string }
        Returns: {
          avatar_url: string
          display_name: string
          id: string
          username: string
          verified: boolean
        }[]
      }
      second_factor_owed: { Args: Record<PropertyKey, never>; Returns: boolean }
      sees_host: { Args: { p_host: string }; Returns: boolean }
      sees_photos_of: { Args: { p_user: string }; Returns: boolean }
      sees_reserved_person: { Args: { p_user: string }; Returns: boolean }
      send_checklist: {
        Args: {
          p_conversation_id: string
          p_items: string[]
          p_message_id?: string
          p_settings?: Json
          p_title: string
        }
        Returns: Json
      }
      send_due_messages: { Args: { sender?: string }; Returns: number }
      send_gift: {
        Args: {
          p_conversation?: string
          p_gift: string
          p_id: string
          p_note?: string
          p_recipient: string
          p_stream?: string
        }
        Returns: undefined
      }
      send_group_summaries: {
        Args: Record<PropertyKey, never>
        Returns: undefined
      }
      send_poll: {
        Args: {
          p_conversation_id: string
          p_message_id?: string
          p_options: string[]
          p_question: string
          p_settings?: Json
        }
        Returns: Json
      }
      send_step_message: { Args: { config: Json }; Returns: string }
      send_tip: {
        Args: {
          p_amount: number
          p_conversation?: string
          p_id: string
          p_note?: string
          p_recipient: string
          p_stream?: string
        }
        Returns: undefined
      }
      set_ad_paused: {
        Args: { p_ad: string; p_paused: boolean }
        Returns: undefined
      }
      set_call_status: { Args: { p_active: boolean }; Returns: undefined }
      set_chat_pin: {
        Args: { p_conversation: string; p_current_pin?: string; p_pin: string }
        Returns: Json
      }
      set_member_tag: {
        Args: { p_conv: string; p_tag: string; p_user: string }
        Returns: undefined
      }
      set_my_profile_private: {
        Args: {
          p_avatar_url?: string
          p_bio?: string
          p_birthday?: string
          p_clear_birthday?: boolean
        }
        Returns: undefined
      }
      set_my_seat: {
        Args: {
          p_camera?: boolean
          p_hand?: boolean
          p_microphone?: boolean
          p_room: string
        }
        Returns: undefined
      }
      set_offer_status: {
        Args: { p_offer: string; p_status: string }
        Returns: undefined
      }
      set_org_member_role: {
        Args: { p_org: string; p_role: string; p_user: string }
        Returns: undefined
      }
      set_room_rules: {
        Args: {
          p_admins_only_speak: boolean
          p_join_muted: boolean
          p_room: string
        }
        Returns: undefined
      }
      set_session_ttl: { Args: { p_days: number }; Returns: number }
      set_story_gallery_hidden: {
        Args: { p_hidden: boolean; p_story: string }
        Returns: undefined
      }
      shared_media: {
        Args: {
          p_before: string
          p_conversation: string
          p_kind: string
          p_limit: number
        }
        Returns: {
          alt_text: string | null
          bookmarked: boolean
          client_metadata: Json | null
          content: string | null
          conversation_id: string
          created_at: string
          delayed_until: string | null
          edited_at: string | null
          expire_after_read_seconds: number | null
          expires_at: string | null
          forward_count: number
          forwarded_from: string | null
          id: string
          is_exclusive: boolean
          is_forwarded: boolean
          is_important: boolean
          is_secret: boolean
          is_system: boolean
          media_name: string | null
          media_type: string | null
          media_url: string | null
          parent_thread_id: string | null
          reply_to_id: string | null
          sender_id: string | null
          subtype: string | null
          thread_count: number
          thread_root_id: string | null
          view_once: boolean
          view_once_opens: number
        }[]
        SetofOptions: {
          from: "*"
          to: "messages"
          isOneToOne: false
          isSetofReturn: true
        }
      }
      shared_media_items: {
        Args: {
          p_before?: string
          p_conversation: string
          p_kind: string
          p_limit?: number
        }
        Returns: {
          content: string
          created_at: string
          id: string
          media_name: string
          media_type: string
          media_url: string
          sender_id: string
        }[]
      }
      shared_media_months: {
        Args: { p_conversation: string; p_kind: string; p_offset_min?: number }
        Returns: {
          items: number
          month: string
        }[]
      }
      shares_chat_with: { Args: { other: string }; Returns: boolean }
      shown_member_count: {
        Args: { chat: Database["public"]["Tables"]["conversations"]["Row"] }
        Returns: number
      }
      spend_ai_allowance: {
        Args: { p_cost: number; p_limit: number; p_user: string }
        Returns: boolean
      }
      spend_recovery_code: {
        Args: { p_code: string; p_user: string }
        Returns: boolean
      }
      start_room: {
        Args: {
          p_conversation?: string
          p_invite_only?: boolean
          p_kind: string
          p_plan?: string
          p_title?: string
        }
        Returns: string
      }
      stay_in_room: { Args: { p_room: string }; Returns: undefined }
      still_rings: {
        Args: { call: Database["public"]["Tables"]["calls"]["Row"] }
        Returns: boolean
      }
      store_calendar: {
        Args: {
          p_error?: string
          p_link: string
          p_user: string
          p_windows: Json
        }
        Returns: undefined
      }
      story_authors: {
        Args: Record<PropertyKey, never>
        Returns: {
          close: boolean
          user_id: string
        }[]
      }
      story_gallery: {
        Args: { p_before?: string; p_limit?: number; p_user: string }
        Returns: {
          allow_download: boolean
          audience: string
          created_at: string
          gallery_hidden: boolean
          id: string
          media_type: string
          media_url: string
        }[]
      }
      story_poll_counts: {
        Args: { p_poll: string }
        Returns: {
          option_index: number
          votes: number
        }[]
      }
      submit_form_response: {
        Args: {
          p_anonymous?: boolean
          p_answers: Json
          p_form: string
          p_id?: string
        }
        Returns: undefined
      }
      subscribe_to_tier: {
        Args: { p_expected_price?: number; p_tier: string }
        Returns: undefined
      }
      suspended: { Args: Record<PropertyKey, never>; Returns: boolean }
      system_text: {
        Args: { message: Database["public"]["Tables"]["messages"]["Row"] }
        Returns: string
      }
      take_calendar_syncs: { Args: { p_limit: number }; Returns: string[] }
      take_pushes: {
        Args: { p_limit?: number }
        Returns: {
          note: Json
          tokens: string[]
        }[]
      }
      takes_part: { Args: { conversation: string }; Returns: boolean }
      texts: { Args: { list: string[] }; Returns: string[] }
      tidy_room: {
        Args: { room: Database["public"]["Tables"]["voice_rooms"]["Row"] }
        Returns: undefined
      }
      time_zone: { Args: { name: string }; Returns: string }
      toggle_checklist_item: {
        Args: { p_done: boolean; p_item_id: string }
        Returns: Json
      }
      touch_checklist: { Args: { p_checklist_id: string }; Returns: Json }
      touch_poll: { Args: { p_poll_id: string }; Returns: Json }
      track_ad_event: {
        Args: { p_ad: string; p_kind: string }
        Returns: undefined
      }
      tracks_by_link: {
        Args: { p_id: string }
        Returns: {
          added_at: string
          artist: string | null
          duration_s: number | null
          id: string
          kind: string
          playlist_id: string
          position: number
          title: string
          track_url: string
        }[]
        SetofOptions: {
          from: "*"
          to: "playlist_tracks"
          isOneToOne: false
          isSetofReturn: true
        }
      }
      try_chat_pin: {
        Args: { p_conversation: string; p_pin: string }
        Returns: Json
      }
      unlock_post: {
        Args: { p_expected_price: number; p_message: string }
        Returns: undefined
      }
      unlock_stream: {
        Args: { p_device: string; p_stream: string }
        Returns: string
      }
      unpin_all_messages: {
        Args: { p_conversation_id: string }
        Returns: undefined
      }
      unpin_message: {
        Args: { p_conversation_id: string; p_message_id: string }
        Returns: undefined
      }
      unread_messages: {
        Args: {
          member: Database["public"]["Tables"]["conv_members"]["Row"]
          p_until: string
        }
        Returns: {
          alt_text: string | null
          bookmarked: boolean
          client_metadata: Json | null
          content: string | null
          conversation_id: string
          created_at: string
          delayed_until: string | null
          edited_at: string | null
          expire_after_read_seconds: number | null
          expires_at: string | null
          forward_count: number
          forwarded_from: string | null
          id: string
          is_exclusive: boolean
          is_forwarded: boolean
          is_important: boolean
          is_secret: boolean
          is_system: boolean
          media_name: string | null
          media_type: string | null
          media_url: string | null
          parent_thread_id: string | null
          reply_to_id: string | null
          sender_id: string | null
          subtype: string | null
          thread_count: number
          thread_root_id: string | null
          view_once: boolean
          view_once_opens: number
        }[]
        SetofOptions: {
          from: "*"
          to: "messages"
          isOneToOne: false
          isSetofReturn: true
        }
      }
      unread_to_sum_up: {
        Args: {
          member: Database["public"]["Tables"]["conv_members"]["Row"]
          p_until: string
        }
        Returns: string
      }
      update_nearby_location: {
        Args: { p_lat: number; p_lng: number }
        Returns: undefined
      }
      use_saved_reply: { Args: { p_id: string }; Returns: undefined }
      use_today: {
        Args: { p_amount: number; p_user: string; p_what: string }
        Returns: number
      }
      verify_chat_pin: {
        Args: { p_conversation: string; p_pin: string }
        Returns: Json
      }
      view_once_seen_at: {
        Args: { message: Database["public"]["Tables"]["messages"]["Row"] }
        Returns: string
      }
      view_once_url: {
        Args: { message: Database["public"]["Tables"]["messages"]["Row"] }
        Returns: string
      }
      vote_poll: {
        Args: { p_option_ids: string[]; p_poll_id: string }
        Returns: Json
      }
      wants_quiet: {
        Args: { person: Database["public"]["Tables"]["users"]["Row"] }
        Returns: boolean
      }
      warn_user: { Args: { p_reason: string; p_user: string }; Returns: string }
      welcome_in_room: {
        Args: {
          person: string
          room: Database["public"]["Tables"]["voice_rooms"]["Row"]
        }
        Returns: boolean
      }
      wellness_add_water: {
        Args: { p_change?: string; p_day: string; p_ml: number }
        Returns: number
      }
      wellness_consented: { Args: Record<PropertyKey, never>; Returns: boolean }
      wiki_follower_count: {
        Args: { "": Database["public"]["Tables"]["wiki_pages"]["Row"] }
        Returns: {
          error: true
        } & "the function public.wiki_follower_count with parameter or with a single unnamed json/jsonb parameter, but no matches were found in the schema cache"
      }
      withdraw_ad: { Args: { p_ad: string }; Returns: undefined }
      withdraw_wellness_consent: {
        Args: { p_delete_logs: boolean }
        Returns: undefined
      }
    }
    Enums: {
      [_ in never]: never
    }
    CompositeTypes: {
      [_ in never]: never
    }
  }
}

type DatabaseWithoutInternals = Omit<Database, "__InternalSupabase">

type DefaultSchema = DatabaseWithoutInternals[Extract<keyof Database, "public">]

export type Tables<
  DefaultSchemaTableNameOrOptions extends
    | keyof (DefaultSchema["Tables"] & DefaultSchema["Views"])
    | { schema: keyof DatabaseWithoutInternals },
  TableName extends (DefaultSchemaTableNameOrOptions extends {
    schema: keyof DatabaseWithoutInternals
  }
    ? keyof (DatabaseWithoutInternals[DefaultSchemaTableNameOrOptions["schema"]]["Tables"] &
        DatabaseWithoutInternals[DefaultSchemaTableNameOrOptions["schema"]]["Views"])
    : never) = never,
> = DefaultSchemaTableNameOrOptions extends {
  schema: keyof DatabaseWithoutInternals
}
  ? (DatabaseWithoutInternals[DefaultSchemaTableNameOrOptions["schema"]]["Tables"] &
      DatabaseWithoutInternals[DefaultSchemaTableNameOrOptions["schema"]]["Views"])[TableName] extends {
      Row: infer R
    }
    ? R
    : never
  : DefaultSchemaTableNameOrOptions extends keyof (DefaultSchema["Tables"] &
        DefaultSchema["Views"])
    ? (DefaultSchema["Tables"] &
        DefaultSchema["Views"])[DefaultSchemaTableNameOrOptions] extends {
        Row: infer R
      }
      ? R
      : never
    : never

export type TablesInsert<
  DefaultSchemaTableNameOrOptions extends
    | keyof DefaultSchema["Tables"]
    | { schema: keyof DatabaseWithoutInternals },
  TableName extends (DefaultSchemaTableNameOrOptions extends {
    schema: keyof DatabaseWithoutInternals
  }
    ? keyof DatabaseWithoutInternals[DefaultSchemaTableNameOrOptions["schema"]]["Tables"]
    : never) = never,
> = DefaultSchemaTableNameOrOptions extends {
  schema: keyof DatabaseWithoutInternals
}
  ? DatabaseWithoutInternals[DefaultSchemaTableNameOrOptions["schema"]]["Tables"][TableName] extends {
      Insert: infer I
    }
    ? I
    : never
  : DefaultSchemaTableNameOrOptions extends keyof DefaultSchema["Tables"]
    ? DefaultSchema["Tables"][DefaultSchemaTableNameOrOptions] extends {
        Insert: infer I
      }
      ? I
      : never
    : never

export type TablesUpdate<
  DefaultSchemaTableNameOrOptions extends
    | keyof DefaultSchema["Tables"]
    | { schema: keyof DatabaseWithoutInternals },
  TableName extends (DefaultSchemaTableNameOrOptions extends {
    schema: keyof DatabaseWithoutInternals
  }
    ? keyof DatabaseWithoutInternals[DefaultSchemaTableNameOrOptions["schema"]]["Tables"]
    : never) = never,
> = DefaultSchemaTableNameOrOptions extends {
  schema: keyof DatabaseWithoutInternals
}
  ? DatabaseWithoutInternals[DefaultSchemaTableNameOrOptions["schema"]]["Tables"][TableName] extends {
      Update: infer U
    }
    ? U
    : never
  : DefaultSchemaTableNameOrOptions extends keyof DefaultSchema["Tables"]
    ? DefaultSchema["Tables"][DefaultSchemaTableNameOrOptions] extends {
        Update: infer U
      }
      ? U
      : never
    : never

export type Enums<
  DefaultSchemaEnumNameOrOptions extends
    | keyof DefaultSchema["Enums"]
    | { schema: keyof DatabaseWithoutInternals },
  EnumName extends (DefaultSchemaEnumNameOrOptions extends {
    schema: keyof DatabaseWithoutInternals
  }
    ? keyof DatabaseWithoutInternals[DefaultSchemaEnumNameOrOptions["schema"]]["Enums"]
    : never) = never,
> = DefaultSchemaEnumNameOrOptions extends {
  schema: keyof DatabaseWithoutInternals
}
  ? DatabaseWithoutInternals[DefaultSchemaEnumNameOrOptions["schema"]]["Enums"][EnumName]
  : DefaultSchemaEnumNameOrOptions extends keyof DefaultSchema["Enums"]
    ? DefaultSchema["Enums"][DefaultSchemaEnumNameOrOptions]
    : never

export type CompositeTypes<
  PublicCompositeTypeNameOrOptions extends
    | keyof DefaultSchema["CompositeTypes"]
    | { schema: keyof DatabaseWithoutInternals },
  CompositeTypeName extends (PublicCompositeTypeNameOrOptions extends {
    schema: keyof DatabaseWithoutInternals
  }
    ? keyof DatabaseWithoutInternals[PublicCompositeTypeNameOrOptions["schema"]]["CompositeTypes"]
    : never) = never,
> = PublicCompositeTypeNameOrOptions extends {
  schema: keyof DatabaseWithoutInternals
}
  ? DatabaseWithoutInternals[PublicCompositeTypeNameOrOptions["schema"]]["CompositeTypes"][CompositeTypeName]
  : PublicCompositeTypeNameOrOptions extends keyof DefaultSchema["CompositeTypes"]
    ? DefaultSchema["CompositeTypes"][PublicCompositeTypeNameOrOptions]
    : never

export const Constants = {
  public: {
    Enums: {},
  },
} as const
