-- The time of the current call, which is the same for everything that the call writes. It is in whole milliseconds, so
-- that a time that a client sends back still equals the stored one.
create or replace function call_time() returns timestamptz language sql stable as $$
  select coalesce(
    nullif(current_setting('call.time', true), '')::timestamptz,
    date_trunc('milliseconds', clock_timestamp())
  )
$$;

create schema if not exists auth;

create or replace function auth.uid() returns uuid language sql stable as $$
  select nullif(current_setting('call.member', true), '')::uuid
$$;

create table if not exists auth.secrets (
  name text primary key,
  value text not null
);
insert into auth.secrets values ('signing', gen_random_uuid()::text || gen_random_uuid()::text) on conflict do nothing;

create table if not exists auth.users (
  id uuid primary key default gen_random_uuid(),
  email text not null unique,
  password_hash text,
  provider text not null default 'email',
  metadata json not null default '{}',
  confirmed_at timestamptz,
  last_sign_in_at timestamptz,
  created_at timestamptz not null default call_time(),
  updated_at timestamptz not null default call_time()
);

create table if not exists auth.sessions (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users (id) on delete cascade,
  refresh_token text not null unique,
  previous_token text unique,
  created_at timestamptz not null default call_time()
);

-- A member gets a code from a mailed link or a provider, and can exchange it once for a session.
create table if not exists auth.codes (
  code text primary key,
  user_id uuid not null references auth.users (id) on delete cascade,
  challenge text not null,
  challenge_method text not null,
  created_at timestamptz not null default call_time()
);

create table if not exists auth.mails (
  token text primary key,
  user_id uuid not null references auth.users (id) on delete cascade,
  kind text not null check (kind in ('signup', 'recovery')),
  email text not null,
  link text not null,
  challenge text,
  challenge_method text,
  used_at timestamptz,
  created_at timestamptz not null default call_time()
);
