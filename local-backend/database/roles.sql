-- The roles that can use the hosted service's tables directly. Row security decides what they can see.
do $$
begin
  if not exists (select from pg_roles where rolname = 'authenticated') then
    create role authenticated nologin;
    create role anon nologin;
  end if;
end
$$;
grant usage on schema public, auth to authenticated, anon;
