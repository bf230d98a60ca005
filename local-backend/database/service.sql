create table if not exists support_cases (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users (id) on delete cascade,
  reference text not null unique,
  subject text not null,
  category text not null,
  severity text not null default 'normal',
  status text not null default 'open',
  created_at timestamptz not null default call_time()
);

create table if not exists support_messages (
  id uuid primary key default gen_random_uuid(),
  case_id uuid not null references support_cases (id) on delete cascade,
  author_role text not null,
  body text not null,
  created_at timestamptz not null default call_time()
);

create table if not exists content_reports (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users (id) on delete cascade,
  target_type text not null,
  target_id text not null,
  reason text not null,
  details text not null default '',
  source text not null default '',
  created_at timestamptz not null default call_time()
);

create table if not exists error_reports (
  client_event_id uuid primary key,
  user_id uuid not null references auth.users (id) on delete cascade,
  platform text not null,
  event_kind text not null,
  error_code text not null,
  component_key text not null,
  screen_key text not null,
  app_version text not null,
  fingerprint text not null,
  http_status integer,
  fatal boolean not null,
  created_at timestamptz not null default call_time()
);

create table if not exists notifications (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users (id) on delete cascade,
  title text not null,
  body text not null default '',
  read_at timestamptz,
  created_at timestamptz not null default call_time()
);

create table if not exists models (
  id uuid primary key default gen_random_uuid(),
  key text not null unique,
  label text not null,
  status text not null default 'active',
  sort_order integer not null default 0,
  style_note text not null default '',
  created_at timestamptz not null default call_time()
);

create table if not exists announcements (
  id uuid primary key default gen_random_uuid(),
  placement text not null,
  version integer not null default 1,
  title text not null,
  body text not null,
  badge text,
  tone text,
  cta_label text,
  cta_path text,
  dismissible boolean not null default true,
  created_at timestamptz not null default call_time()
);

-- The texting data of each tester. The row without a member contains what all testers share.
create table if not exists texting_stores (
  user_id uuid unique nulls not distinct references auth.users (id) on delete cascade,
  store json not null
);
