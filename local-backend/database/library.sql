-- What members write is stored as `jsonb`, which doesn't keep the order of a record's fields. So nobody may rely on it.
create table if not exists personas (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users (id) on delete cascade,
  name text not null,
  notes text not null default '',
  image_url text not null default '',
  profile jsonb not null default '{}',
  is_default boolean not null default false,
  created_at timestamptz not null default call_time()
);
create index if not exists personas_of_a_member on personas (user_id);

create table if not exists zeduzururizi_creator_content (
  id uuid primary key default gen_random_uuid(),
  creator_user_id uuid not null references auth.users (id) on delete cascade,
  item_type text not null,
  title text not null,
  summary text not null default '',
  payload jsonb not null default '{}',
  image_url text not null default '',
  tags text[] not null default '{}',
  content_rating text not null default 'SFW' check (content_rating in ('SFW', 'NSFW')),
  canon_mode text not null default '',
  source_name text not null default '',
  taxonomy json not null default '{}',
  visibility text not null default 'Private' check (visibility in ('Private', 'Unlisted', 'Public')),
  status text not null default 'Draft' check (status in ('Draft', 'Approved', 'Published')),
  play_eligible boolean not null default true,
  created_at timestamptz not null default call_time(),
  updated_at timestamptz not null default call_time()
);
create index if not exists creations_of_a_member on zeduzururizi_creator_content (creator_user_id);

create table if not exists images (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users (id) on delete cascade,
  target text not null,
  content_id text not null,
  content_type text not null,
  bytes bytea not null,
  created_at timestamptz not null default call_time()
);
