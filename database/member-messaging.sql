-- Conversations between members. This file, not the client, decides who may read and write what.
--
-- Needs auth.uid(), the roles authenticated and anon, public.profiles (id, account_status, age_band) and
-- public.zeduzururizi_profiles (user_id, handle, display_name, avatar_url). An existing table of blocks is used as it
-- is.
--
-- To update the rules of an installation, run this file again. Members' messages are kept, so each statement must also
-- work with existing tables. Tables of an earlier definition, which had other columns, must be removed first. Otherwise
-- the file stops and changes nothing.
--
-- For live changes, add threads, members and messages to the publication that the service's realtime follows.

begin;

do $$
begin
  if to_regclass('public.zeduzururizi_social_threads') is not null and to_regnamespace('scmsg_private') is null then
    raise exception 'The conversation tables of an earlier definition must be removed first';
  end if;
end
$$;

create table if not exists public.zeduzururizi_social_blocks (
  blocker_user_id uuid not null references public.zeduzururizi_profiles (user_id) on delete cascade,
  blocked_user_id uuid not null references public.zeduzururizi_profiles (user_id) on delete cascade,
  created_at timestamptz not null default now(),
  primary key (blocker_user_id, blocked_user_id),
  check (blocker_user_id <> blocked_user_id)
);

create table if not exists public.zeduzururizi_social_threads (
  id uuid primary key default gen_random_uuid(),
  kind text not null check (kind in ('direct', 'group')),
  title text not null default '' check (char_length(title) <= 80),
  owner_user_id uuid not null references public.zeduzururizi_profiles (user_id),
  -- Both members' ids, the smaller one first, so that a pair has only one direct conversation.
  direct_key text unique,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  check ((kind = 'direct') = (direct_key is not null))
);

-- A row with neither joined_at nor declined_at is an open invitation. The row of a member who leaves is deleted. A
-- declined invitation stays.
create table if not exists public.zeduzururizi_social_members (
  thread_id uuid not null references public.zeduzururizi_social_threads (id) on delete cascade,
  user_id uuid not null references public.zeduzururizi_profiles (user_id) on delete cascade,
  invited_by uuid references public.zeduzururizi_profiles (user_id) on delete set null,
  joined_at timestamptz,
  declined_at timestamptz,
  last_read_at timestamptz,
  created_at timestamptz not null default now(),
  primary key (thread_id, user_id),
  check (joined_at is null or declined_at is null)
);

create table if not exists public.zeduzururizi_social_messages (
  id uuid primary key default gen_random_uuid(),
  thread_id uuid not null references public.zeduzururizi_social_threads (id) on delete cascade,
  sender_user_id uuid not null references public.zeduzururizi_profiles (user_id) on delete cascade,
  body text not null check (char_length(btrim(body)) between 1 and 4000),
  created_at timestamptz not null default now(),
  deleted_at timestamptz
);

create table if not exists public.zeduzururizi_social_reports (
  id uuid primary key default gen_random_uuid(),
  thread_id uuid not null references public.zeduzururizi_social_threads (id) on delete cascade,
  reporter_user_id uuid not null references public.zeduzururizi_profiles (user_id) on delete cascade,
  reason text not null check (char_length(btrim(reason)) between 8 and 1000),
  status text not null default 'pending' check (status in ('pending', 'under_review', 'resolved', 'dismissed')),
  created_at timestamptz not null default now()
);

-- Members use these tables while this file runs, and their calls lock them in different orders. Taking the locks one
-- after the other could cause deadlocks, so this takes all of them at once or none.
do $$
begin
  loop
    begin
      lock table public.zeduzururizi_social_blocks, public.zeduzururizi_social_threads,
        public.zeduzururizi_social_members, public.zeduzururizi_social_messages, public.zeduzururizi_social_reports
        in access exclusive mode nowait;
      return;
    exception when lock_not_available then
      perform pg_sleep(0.01);
    end;
  end loop;
end
$$;

-- Realtime sends the key of a deleted row to every listener. So the key must not reveal the conversation or who has
-- left it.
alter table public.zeduzururizi_social_members add column if not exists id uuid not null default gen_random_uuid();
create unique index if not exists scmsg_members_id on public.zeduzururizi_social_members (id);
alter table public.zeduzururizi_social_members replica identity using index scmsg_members_id;

-- The id that the sender's device gave the message. If an answer is lost and the device sends the message again, it is
-- stored only once.
alter table public.zeduzururizi_social_messages add column if not exists client_id text check (char_length(client_id) <= 60);
create unique index if not exists scmsg_messages_client on public.zeduzururizi_social_messages (sender_user_id, client_id);

create index if not exists scmsg_members_user on public.zeduzururizi_social_members (user_id, created_at desc);
create index if not exists scmsg_messages_cursor on public.zeduzururizi_social_messages (thread_id, created_at desc, id desc);
create index if not exists scmsg_reports_review on public.zeduzururizi_social_reports (status, created_at);

-- Helper functions for the policies. They can see every row, unlike the caller.
create schema if not exists scmsg_private;

create or replace function scmsg_private.eligible(p_id uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from public.profiles p
    join public.zeduzururizi_profiles z on z.user_id = p.id
    where p.id = p_id and p.account_status = 'active' and p.age_band = 'adult'
  )
$$;

create or replace function scmsg_private.blocked(p_a uuid, p_b uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from public.zeduzururizi_social_blocks
    where (blocker_user_id = p_a and blocked_user_id = p_b) or (blocker_user_id = p_b and blocked_user_id = p_a)
  )
$$;

create or replace function scmsg_private.is_invited(p_thread uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from public.zeduzururizi_social_members
    where thread_id = p_thread and user_id = auth.uid() and declined_at is null
  )
$$;

create or replace function scmsg_private.is_joined(p_thread uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from public.zeduzururizi_social_members
    where thread_id = p_thread and user_id = auth.uid() and joined_at is not null and declined_at is null
  )
$$;

-- Members of a group never see messages from before they joined.
create or replace function scmsg_private.can_read(p_thread uuid, p_sender uuid, p_created timestamptz) returns boolean
language sql stable security definer set search_path = '' as $$
  select exists (
    select from public.zeduzururizi_social_members m
    join public.zeduzururizi_social_threads t on t.id = m.thread_id
    where m.thread_id = p_thread and m.user_id = auth.uid() and m.joined_at is not null and m.declined_at is null
      and (t.kind = 'direct' or m.joined_at <= p_created)
  ) and not scmsg_private.blocked(auth.uid(), p_sender)
$$;

create or replace function scmsg_private.can_send(p_thread uuid, p_sender uuid) returns boolean
language sql stable security definer set search_path = '' as $$
  select p_sender is not null and p_sender = auth.uid() and scmsg_private.eligible(p_sender) and exists (
    select from public.zeduzururizi_social_members m
    join public.zeduzururizi_social_threads t on t.id = m.thread_id
    where m.thread_id = p_thread and m.user_id = p_sender and m.joined_at is not null and m.declined_at is null
      and case t.kind
        when 'group' then not scmsg_private.blocked(p_sender, t.owner_user_id)
        else (
          select count(*) = 2 and bool_and(
            each.joined_at is not null and scmsg_private.eligible(each.user_id)
            and not scmsg_private.blocked(p_sender, each.user_id)
          )
          from public.zeduzururizi_social_members each where each.thread_id = p_thread
        )
      end
  )
$$;

create or replace function scmsg_private.message_guard() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if not scmsg_private.can_send(new.thread_id, new.sender_user_id) then
    raise exception 'Conversation is not available for sending';
  end if;
  if (
    select count(*) from public.zeduzururizi_social_messages
    where sender_user_id = new.sender_user_id and created_at > now() - interval '1 minute'
  ) >= 30 then
    raise exception 'Message rate limit';
  end if;
  -- The table's own limit ignores spaces around the text, so this limits those.
  if char_length(new.body) > 8000 then
    raise exception 'Message too long';
  end if;
  update public.zeduzururizi_social_threads set updated_at = now() where id = new.thread_id;
  return new;
end
$$;

create or replace trigger scmsg_guard before insert on public.zeduzururizi_social_messages
for each row execute function scmsg_private.message_guard();

revoke all on schema scmsg_private from public, anon;
revoke all on all functions in schema scmsg_private from public, anon;
grant usage on schema scmsg_private to authenticated;
grant execute on all functions in schema scmsg_private to authenticated;

alter table public.zeduzururizi_social_blocks enable row level security;
alter table public.zeduzururizi_social_threads enable row level security;
alter table public.zeduzururizi_social_members enable row level security;
alter table public.zeduzururizi_social_messages enable row level security;
alter table public.zeduzururizi_social_reports enable row level security;

do $$
begin
  if not exists (select from pg_policies where policyname = 'scmsg_blocks_read') then
    create policy scmsg_blocks_read on public.zeduzururizi_social_blocks for select to authenticated
      using (blocker_user_id = auth.uid());
  end if;
  if not exists (select from pg_policies where policyname = 'scmsg_blocks_insert') then
    create policy scmsg_blocks_insert on public.zeduzururizi_social_blocks for insert to authenticated
      with check (blocker_user_id = auth.uid() and scmsg_private.eligible(auth.uid()));
  end if;
  if not exists (select from pg_policies where policyname = 'scmsg_blocks_delete') then
    create policy scmsg_blocks_delete on public.zeduzururizi_social_blocks for delete to authenticated
      using (blocker_user_id = auth.uid());
  end if;
end
$$;

drop policy if exists scmsg_threads_view on public.zeduzururizi_social_threads;
create policy scmsg_threads_view on public.zeduzururizi_social_threads for select to authenticated
  using (scmsg_private.is_invited(id));
drop policy if exists scmsg_members_view on public.zeduzururizi_social_members;
create policy scmsg_members_view on public.zeduzururizi_social_members for select to authenticated
  using (
    user_id = auth.uid()
    or scmsg_private.is_joined(thread_id)
    or (
      scmsg_private.is_invited(thread_id)
      and user_id = (select t.owner_user_id from public.zeduzururizi_social_threads t where t.id = thread_id)
    )
  );
drop policy if exists scmsg_messages_view on public.zeduzururizi_social_messages;
create policy scmsg_messages_view on public.zeduzururizi_social_messages for select to authenticated
  using (scmsg_private.can_read(thread_id, sender_user_id, created_at));
drop policy if exists scmsg_messages_send on public.zeduzururizi_social_messages;
create policy scmsg_messages_send on public.zeduzururizi_social_messages for insert to authenticated
  with check (deleted_at is null and sender_user_id = auth.uid() and scmsg_private.can_send(thread_id, sender_user_id));
drop policy if exists scmsg_reports_own_read on public.zeduzururizi_social_reports;
create policy scmsg_reports_own_read on public.zeduzururizi_social_reports for select to authenticated
  using (reporter_user_id = auth.uid());

-- Some services give everybody access to new tables. This takes it back first.
revoke all on public.zeduzururizi_social_blocks, public.zeduzururizi_social_threads,
  public.zeduzururizi_social_members, public.zeduzururizi_social_messages, public.zeduzururizi_social_reports
  from public, anon, authenticated;
grant select, delete, insert (blocker_user_id, blocked_user_id) on public.zeduzururizi_social_blocks to authenticated;
grant select on public.zeduzururizi_social_threads, public.zeduzururizi_social_members,
  public.zeduzururizi_social_reports to authenticated;
grant select, insert (thread_id, sender_user_id, body, client_id) on public.zeduzururizi_social_messages to authenticated;

create or replace function public.sc_social_create_direct(p_other uuid) returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := auth.uid();
  pair text := least(me::text collate "C", p_other::text collate "C") || ':'
    || greatest(me::text collate "C", p_other::text collate "C");
  thread uuid;
begin
  if me is null or p_other is null or p_other = me or not scmsg_private.eligible(me)
    or not scmsg_private.eligible(p_other) or scmsg_private.blocked(me, p_other) then
    raise exception 'Conversation unavailable';
  end if;
  if (
    select count(*) from public.zeduzururizi_social_threads
    where kind = 'direct' and owner_user_id = me and created_at > now() - interval '1 hour'
  ) >= 10 then
    raise exception 'Too many chat requests';
  end if;
  insert into public.zeduzururizi_social_threads (kind, owner_user_id, direct_key) values ('direct', me, pair)
    on conflict (direct_key) do nothing returning id into thread;
  if thread is null then
    select id into thread from public.zeduzururizi_social_threads where direct_key = pair;
  end if;
  if exists (
    select from public.zeduzururizi_social_members
    where thread_id = thread and user_id = p_other and declined_at is not null
  ) then
    raise exception 'Recipient declined this request';
  end if;
  insert into public.zeduzururizi_social_members (thread_id, user_id, joined_at) values (thread, me, now())
    on conflict do nothing;
  insert into public.zeduzururizi_social_members (thread_id, user_id, invited_by) values (thread, p_other, me)
    on conflict do nothing;
  return thread;
end
$$;

create or replace function public.sc_social_create_group(p_title text, p_invitees uuid[]) returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := auth.uid();
  title text := btrim(coalesce(p_title, ''));
  invitees uuid[] := array(select distinct each from unnest(p_invitees) each where each is not null and each <> me);
  thread uuid;
begin
  if me is null or not scmsg_private.eligible(me) then
    raise exception 'Account unavailable';
  end if;
  if char_length(title) not between 1 and 80 then
    raise exception 'Group title required';
  end if;
  if cardinality(invitees) not between 1 and 15 then
    raise exception 'Invite 1 to 15 users';
  end if;
  if (
    select count(*) from public.zeduzururizi_social_threads
    where kind = 'group' and owner_user_id = me and created_at > now() - interval '1 hour'
  ) >= 5 then
    raise exception 'Too many new groups';
  end if;
  if exists (
    select from unnest(invitees) each where not scmsg_private.eligible(each) or scmsg_private.blocked(me, each)
  ) then
    raise exception 'Participant unavailable';
  end if;
  insert into public.zeduzururizi_social_threads (kind, title, owner_user_id) values ('group', title, me)
    returning id into thread;
  insert into public.zeduzururizi_social_members (thread_id, user_id, joined_at) values (thread, me, now());
  insert into public.zeduzururizi_social_members (thread_id, user_id, invited_by)
    select thread, each, me from unnest(invitees) each;
  return thread;
end
$$;

create or replace function public.sc_social_accept_invite(p_thread uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := auth.uid();
  owner uuid;
begin
  select owner_user_id into owner from public.zeduzururizi_social_threads where id = p_thread;
  if owner is null or me is null or not scmsg_private.eligible(me) or scmsg_private.blocked(me, owner) then
    raise exception 'Invitation not available';
  end if;
  update public.zeduzururizi_social_members set joined_at = now(), last_read_at = now()
    where thread_id = p_thread and user_id = me and joined_at is null and declined_at is null;
  if not found then
    raise exception 'Invitation not pending';
  end if;
end
$$;

create or replace function public.sc_social_decline_invite(p_thread uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  update public.zeduzururizi_social_members set declined_at = now()
    where thread_id = p_thread and user_id = auth.uid() and joined_at is null and declined_at is null;
  if not found then
    raise exception 'Invitation not pending';
  end if;
end
$$;

create or replace function public.sc_social_add_group_member(p_thread uuid, p_user uuid) returns void
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := auth.uid();
begin
  if me is null or not scmsg_private.eligible(me) or not scmsg_private.is_joined(p_thread) or not exists (
    select from public.zeduzururizi_social_threads where id = p_thread and kind = 'group' and owner_user_id = me
  ) then
    raise exception 'Only group owner may invite';
  end if;
  if p_user is null or not scmsg_private.eligible(p_user) or scmsg_private.blocked(me, p_user) or (
    select count(*) from public.zeduzururizi_social_members where thread_id = p_thread and declined_at is null
  ) >= 16 then
    raise exception 'Cannot invite participant';
  end if;
  insert into public.zeduzururizi_social_members (thread_id, user_id, invited_by) values (p_thread, p_user, me)
    on conflict do nothing;
end
$$;

create or replace function public.sc_social_remove_group_member(p_thread uuid, p_user uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  if auth.uid() is null or p_user is null or not exists (
    select from public.zeduzururizi_social_threads
    where id = p_thread and kind = 'group' and owner_user_id <> p_user and auth.uid() in (owner_user_id, p_user)
  ) then
    raise exception 'Not permitted';
  end if;
  -- A declined invitation stays. Without it, the group could invite the same member again and again.
  delete from public.zeduzururizi_social_members
    where thread_id = p_thread and user_id = p_user and declined_at is null;
end
$$;

create or replace function public.sc_social_transfer_group(p_thread uuid, p_new_owner uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  update public.zeduzururizi_social_threads set owner_user_id = p_new_owner, updated_at = now()
    where id = p_thread and kind = 'group' and owner_user_id = auth.uid()
      and scmsg_private.eligible(p_new_owner) and exists (
        select from public.zeduzururizi_social_members
        where thread_id = p_thread and user_id = p_new_owner and joined_at is not null
      );
  if not found then
    raise exception 'Cannot transfer group';
  end if;
end
$$;

create or replace function public.sc_social_rename_group(p_thread uuid, p_title text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  new_title text := btrim(coalesce(p_title, ''));
begin
  if char_length(new_title) not between 1 and 80 then
    raise exception 'Invalid title';
  end if;
  update public.zeduzururizi_social_threads set title = new_title, updated_at = now()
    where id = p_thread and kind = 'group' and owner_user_id = auth.uid();
  if not found then
    raise exception 'Not group owner';
  end if;
end
$$;

-- Marks messages as read up to p_seen, the time of the last one that was shown, since others may have written in the
-- meantime. Without p_seen, all messages are marked.
drop function if exists public.sc_social_mark_read(uuid);
create or replace function public.sc_social_mark_read(p_thread uuid, p_seen timestamptz default null) returns void
language plpgsql security definer set search_path = '' as $$
begin
  update public.zeduzururizi_social_members set last_read_at = greatest(last_read_at, least(p_seen, now()))
    where thread_id = p_thread and user_id = auth.uid() and joined_at is not null;
  if not found then
    raise exception 'Not a participant';
  end if;
end
$$;

create or replace function public.sc_social_delete_message(p_message uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  update public.zeduzururizi_social_messages set deleted_at = now(), body = '[Message deleted]'
    where id = p_message and sender_user_id = auth.uid() and deleted_at is null;
  if not found then
    raise exception 'Not allowed to delete message';
  end if;
end
$$;

create or replace function public.sc_social_report_thread(p_thread uuid, p_reason text) returns uuid
language plpgsql security definer set search_path = '' as $$
declare
  me uuid := auth.uid();
  given text := btrim(coalesce(p_reason, ''));
  report uuid;
begin
  if me is null or not scmsg_private.is_invited(p_thread) or char_length(given) not between 8 and 1000 then
    raise exception 'Cannot submit report';
  end if;
  if (
    select count(*) from public.zeduzururizi_social_reports
    where reporter_user_id = me and created_at > now() - interval '1 day'
  ) >= 10 then
    raise exception 'Daily report limit reached';
  end if;
  insert into public.zeduzururizi_social_reports (thread_id, reporter_user_id, reason) values (p_thread, me, given)
    returning id into report;
  return report;
end
$$;

do $$
declare
  each regprocedure;
begin
  for each in
    select oid::regprocedure from pg_proc
    where pronamespace = 'public'::regnamespace and starts_with(proname, 'sc_social_')
  loop
    execute format('revoke all on function %s from public, anon', each);
    execute format('grant execute on function %s to authenticated', each);
  end loop;
end
$$;

-- The service remembers the schema, and would otherwise not know what is new in it.
notify pgrst, 'reload schema';

commit;
