create table if not exists rps (
  id uuid primary key default gen_random_uuid(),
  user_id uuid not null references auth.users (id) on delete cascade,
  title text not null,
  scenario_id uuid,
  scenario_name text not null default '',
  persona_id text,
  persona_name text not null default '',
  reply_length text not null default 'Dynamic',
  archived boolean not null default false,
  status text not null default 'active' check (status in ('active', 'paused')),
  idempotency_key text,
  created_at timestamptz not null default call_time(),
  updated_at timestamptz not null default call_time(),
  unique (user_id, idempotency_key)
);

create table if not exists rp_messages (
  id uuid primary key default gen_random_uuid(),
  rp_id uuid not null references rps (id) on delete cascade,
  user_id uuid not null references auth.users (id) on delete cascade,
  role text not null check (role in ('user', 'assistant')),
  speaker_name text,
  content text not null,
  parent_message_id uuid,
  turn_group uuid,
  is_selected boolean not null default true,
  client_request_id text,
  position integer not null,
  request json,
  created_at timestamptz not null default call_time(),
  unique (rp_id, position),
  unique (rp_id, client_request_id, role)
);

create table if not exists rp_memories (
  id uuid primary key default gen_random_uuid(),
  rp_id uuid not null references rps (id) on delete cascade,
  title text not null default '',
  what_happened text not null default '',
  memory_type text not null default 'Other',
  importance text not null default 'Normal',
  who_remembers json not null default '[]',
  who_involved json not null default '[]',
  story_when text not null default '',
  story_where text not null default '',
  emotional_weight text not null default '',
  current_relevance text not null default 'active',
  original_context jsonb not null default '{}',
  active boolean not null default true,
  authorship text not null default 'manual',
  key text,
  "sourceVariantId" text,
  "sourceTurnId" text,
  created_at timestamptz not null default call_time()
);
create index if not exists memories_of_an_rp on rp_memories (rp_id);

create table if not exists rp_documents (
  rp_id uuid not null references rps (id) on delete cascade,
  doc_type text not null,
  payload jsonb not null,
  created_at timestamptz not null default call_time(),
  primary key (rp_id, doc_type)
);

create table if not exists autofill_jobs (
  id uuid primary key default gen_random_uuid(),
  rp_id uuid not null references rps (id) on delete cascade,
  category text not null,
  kind text not null,
  status text not null,
  progress integer not null default 0,
  error text,
  created_at timestamptz not null default call_time()
);
