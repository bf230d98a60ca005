create table if not exists profiles (
  id uuid primary key references auth.users (id) on delete cascade,
  role text not null default 'Member',
  founder boolean not null default false,
  account_status text not null default 'active' check (account_status in ('active', 'suspended')),
  age_band text,
  country_code text,
  birth_date date,
  marketing_consent boolean not null default false,
  created_at timestamptz not null default call_time()
);

create table if not exists zeduzururizi_profiles (
  user_id uuid primary key references auth.users (id) on delete cascade,
  handle text not null,
  display_name text not null,
  avatar_url text not null default '',
  bio text not null default '',
  website text not null default '',
  social_handle text not null default '',
  created_at timestamptz not null default call_time()
);
create unique index if not exists one_member_a_handle on zeduzururizi_profiles (lower(handle));

create table if not exists legal_documents (
  id uuid primary key default gen_random_uuid(),
  distribution text not null check (distribution in ('DIRECT', 'GOOGLE_PLAY')),
  acceptance_type text not null,
  document_key text not null,
  version text not null,
  content_sha256 text not null,
  public_url text not null,
  active boolean not null default true,
  created_at timestamptz not null default call_time()
);
create unique index if not exists one_policy_in_force
  on legal_documents (distribution, acceptance_type) where active;

create table if not exists legal_acceptances (
  user_id uuid not null references auth.users (id) on delete cascade,
  acceptance_type text not null,
  version text not null,
  content_sha256 text not null,
  created_at timestamptz not null default call_time(),
  primary key (user_id, acceptance_type, version, content_sha256)
);

create table if not exists device_copies (
  user_id uuid not null references auth.users (id) on delete cascade,
  key text not null,
  value text not null,
  updated_at timestamptz not null,
  primary key (user_id, key)
);

create table if not exists safety_strikes (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users (id) on delete cascade,
  strike_number integer not null,
  status text not null default 'active',
  category text not null,
  appeal json,
  created_at timestamptz not null default call_time()
);

create table if not exists founder_settings (
  user_id uuid primary key references auth.users (id) on delete cascade,
  beta_enabled boolean not null default false,
  context_mode text not null default '16K' check (context_mode in ('16K', '32K', '64K')),
  diagnostics_enabled boolean not null default false,
  selected_model text,
  created_at timestamptz not null default call_time()
);
