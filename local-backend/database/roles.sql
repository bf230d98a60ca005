-- Whom the hosted service lets at its tables directly: row security decides what they see there.
do $$
begin
  if not exists (select from pg_roles where rolname = 'authenticated') then
    create role authenticated nologin;
    create role anon nologin;
  end if;
end
$$;
grant usage on schema public, auth to authenticated, anon;
