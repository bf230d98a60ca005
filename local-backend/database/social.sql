alter table zeduzururizi_profiles enable row level security;
alter table zeduzururizi_creator_content enable row level security;

create or replace function is_published(content uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select exists (
    select from zeduzururizi_creator_content
    where id = content and visibility = 'Public' and status in ('Approved', 'Published')
  )
$$;

-- Whether the caller may like and comment on this item: it is published, and neither the caller nor its creator has
-- blocked the other. Otherwise they could write comments that the creator can't see.
create or replace function may_join_in(content uuid) returns boolean
language sql stable security definer set search_path = public as $$
  select is_published(content) and not exists (
    select from zeduzururizi_creator_content
    where id = content and scmsg_private.blocked(auth.uid(), creator_user_id)
  )
$$;

create table if not exists zeduzururizi_social_comments (
  id uuid primary key default gen_random_uuid(),
  content_id uuid not null references zeduzururizi_creator_content (id) on delete cascade,
  author_user_id uuid not null references zeduzururizi_profiles (user_id) on delete cascade,
  body text not null check (char_length(btrim(body)) between 1 and 2000),
  created_at timestamptz not null default now(),
  deleted_at timestamptz
);

create table if not exists zeduzururizi_social_likes (
  content_id uuid not null references zeduzururizi_creator_content (id) on delete cascade,
  user_id uuid not null references zeduzururizi_profiles (user_id) on delete cascade,
  created_at timestamptz not null default now(),
  primary key (content_id, user_id)
);

create table if not exists rerozora_community_follows (
  follower_user_id uuid not null references zeduzururizi_profiles (user_id) on delete cascade,
  followed_user_id uuid not null references zeduzururizi_profiles (user_id) on delete cascade,
  created_at timestamptz not null default now(),
  primary key (follower_user_id, followed_user_id),
  check (follower_user_id <> followed_user_id)
);

create table if not exists zeduzururizi_social_activity (
  id uuid primary key default gen_random_uuid(),
  actor_user_id uuid not null references zeduzururizi_profiles (user_id) on delete cascade,
  content_id uuid not null references zeduzururizi_creator_content (id) on delete cascade,
  event_type text not null,
  item_type text not null,
  title text not null,
  created_at timestamptz not null default now()
);

create table if not exists zeduzururizi_social_notifications (
  id uuid primary key default gen_random_uuid(),
  recipient_user_id uuid not null references zeduzururizi_profiles (user_id) on delete cascade,
  actor_user_id uuid not null references zeduzururizi_profiles (user_id) on delete cascade,
  comment_id uuid not null references zeduzururizi_social_comments (id) on delete cascade,
  created_at timestamptz not null default now(),
  read_at timestamptz
);

create table if not exists rerozora_announcement_dismissals (
  announcement_id uuid not null references announcements (id) on delete cascade,
  version integer not null,
  user_id uuid not null references zeduzururizi_profiles (user_id) on delete cascade,
  primary key (announcement_id, version, user_id)
);

alter table zeduzururizi_social_comments enable row level security;
alter table zeduzururizi_social_likes enable row level security;
alter table rerozora_community_follows enable row level security;
alter table zeduzururizi_social_activity enable row level security;
alter table zeduzururizi_social_notifications enable row level security;
alter table rerozora_announcement_dismissals enable row level security;

grant select (user_id, handle, display_name, avatar_url) on zeduzururizi_profiles to authenticated;
grant select (id, item_type, title, visibility, status, play_eligible, creator_user_id)
  on zeduzururizi_creator_content to authenticated;
grant select, insert (content_id, author_user_id, body), update (deleted_at) on zeduzururizi_social_comments
  to authenticated;
grant select, insert (content_id, user_id), delete on zeduzururizi_social_likes to authenticated;
grant select, insert (follower_user_id, followed_user_id), delete on rerozora_community_follows to authenticated;
grant select on zeduzururizi_social_activity to authenticated;
grant select, update (read_at) on zeduzururizi_social_notifications to authenticated;
grant select, insert on rerozora_announcement_dismissals to authenticated;

-- Deletes the old policies at each start. They are created again below, so that a changed one applies at once.
do $$
declare
  each record;
begin
  for each in select policyname, tablename from pg_policies where schemaname = 'public' and policyname like 'social %' loop
    execute format('drop policy %I on %I', each.policyname, each.tablename);
  end loop;
end
$$;

create policy "social profiles" on zeduzururizi_profiles for select to authenticated using (true);
create policy "social creations" on zeduzururizi_creator_content for select to authenticated
  using (creator_user_id = auth.uid() or (visibility = 'Public' and status in ('Approved', 'Published')));

create policy "social comments read" on zeduzururizi_social_comments for select to authenticated
  using (
    author_user_id = auth.uid()
    or (deleted_at is null and is_published(content_id) and not scmsg_private.blocked(auth.uid(), author_user_id))
  );
create policy "social comments write" on zeduzururizi_social_comments for insert to authenticated
  with check (author_user_id = auth.uid() and scmsg_private.eligible(auth.uid()) and may_join_in(content_id));
create policy "social comments delete" on zeduzururizi_social_comments for update to authenticated
  using (author_user_id = auth.uid()) with check (author_user_id = auth.uid());

create policy "social likes read" on zeduzururizi_social_likes for select to authenticated
  using (user_id = auth.uid() or is_published(content_id));
create policy "social likes write" on zeduzururizi_social_likes for insert to authenticated
  with check (user_id = auth.uid() and scmsg_private.eligible(auth.uid()) and may_join_in(content_id));
create policy "social likes delete" on zeduzururizi_social_likes for delete to authenticated
  using (user_id = auth.uid());

create policy "social follows read" on rerozora_community_follows for select to authenticated using (true);
create policy "social follows write" on rerozora_community_follows for insert to authenticated
  with check (
    follower_user_id = auth.uid() and scmsg_private.eligible(auth.uid())
    and not scmsg_private.blocked(auth.uid(), followed_user_id)
  );
create policy "social follows delete" on rerozora_community_follows for delete to authenticated
  using (follower_user_id = auth.uid());

-- A block removes follows in both directions.
create or replace function end_follows() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  delete from rerozora_community_follows
    where (follower_user_id, followed_user_id) in (
      (new.blocker_user_id, new.blocked_user_id), (new.blocked_user_id, new.blocker_user_id)
    );
  return new;
end
$$;
create or replace trigger social_block_ends_follows after insert on zeduzururizi_social_blocks
for each row execute function end_follows();

create policy "social activity" on zeduzururizi_social_activity for select to authenticated
  using (is_published(content_id) and not scmsg_private.blocked(auth.uid(), actor_user_id));

create policy "social mentions read" on zeduzururizi_social_notifications for select to authenticated
  using (recipient_user_id = auth.uid() and not scmsg_private.blocked(auth.uid(), actor_user_id));
create policy "social mentions mark" on zeduzururizi_social_notifications for update to authenticated
  using (recipient_user_id = auth.uid()) with check (recipient_user_id = auth.uid());

create policy "social dismissals read" on rerozora_announcement_dismissals for select to authenticated
  using (user_id = auth.uid());
create policy "social dismissals write" on rerozora_announcement_dismissals for insert to authenticated
  with check (user_id = auth.uid());

create or replace function tell_mentioned() returns trigger
language plpgsql security definer set search_path = public as $$
begin
  insert into zeduzururizi_social_notifications (recipient_user_id, actor_user_id, comment_id)
    select distinct p.user_id, new.author_user_id, new.id
    from regexp_matches(lower(new.body), '(?:^|[^a-z0-9_])@([a-z0-9_]{3,30})', 'g') named
    join zeduzururizi_profiles p on lower(p.handle) = named[1]
    where p.user_id <> new.author_user_id and not scmsg_private.blocked(p.user_id, new.author_user_id);
  return new;
end
$$;
create or replace trigger social_mentions after insert on zeduzururizi_social_comments
for each row execute function tell_mentioned();

create or replace function tell_published() returns trigger
language plpgsql security definer set search_path = public as $$
declare
  is_new boolean := tg_op = 'INSERT' or not (old.visibility = 'Public' and old.status in ('Approved', 'Published'));
begin
  if new.visibility = 'Public' and new.status in ('Approved', 'Published')
    and exists (select from zeduzururizi_profiles where user_id = new.creator_user_id)
    and (is_new or new.title <> old.title or new.payload::text <> old.payload::text) then
    insert into zeduzururizi_social_activity (actor_user_id, content_id, event_type, item_type, title)
      values (new.creator_user_id, new.id, case when is_new then 'published' else 'updated' end, new.item_type, new.title);
  end if;
  return new;
end
$$;
create or replace trigger social_activity after insert or update on zeduzururizi_creator_content
for each row execute function tell_published();

-- Tells the realtime part of each change. Only the row's key is sent; the row is then read again with the rights of
-- each listener.
create or replace function tell_change() returns trigger language plpgsql as $$
declare
  changed jsonb := to_jsonb(case when tg_op = 'DELETE' then old else new end);
  key jsonb;
begin
  select jsonb_object_agg(name, changed -> name) into key
    from unnest(tg_argv) name;
  perform pg_notify('row_changes', jsonb_build_object('table', tg_table_name, 'type', tg_op, 'key', key)::text);
  return null;
end
$$;
create or replace trigger live after insert or update or delete on zeduzururizi_social_threads
for each row execute function tell_change('id');
create or replace trigger live after insert or update or delete on zeduzururizi_social_members
for each row execute function tell_change('id');
create or replace trigger live after insert or update or delete on zeduzururizi_social_messages
for each row execute function tell_change('id', 'thread_id');
