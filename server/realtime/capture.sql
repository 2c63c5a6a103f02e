-- What the live host keeps for itself in the database. Made anew at every start, so nothing stays
-- behind from a host that was killed: dropping the schema takes its triggers with it.
drop schema if exists realtime_host cascade;
create schema realtime_host;

create sequence realtime_host.parts cache 100;

-- Tells the host something. A notification holds 8,000 bytes, and equal ones of a transaction are
-- sent once: so every part has a number, and long news goes in several ("+" = more follows).
create function realtime_host.tell(news text) returns void language plpgsql set search_path = '' as $$
declare
  bytes bytea;
  part constant int := 5700;
begin
  if octet_length(news) < 7900 then
    perform pg_notify('realtime_changes', nextval('realtime_host.parts') || '=' || news);
    return;
  end if;
  bytes := convert_to(news, 'UTF8');
  for start in 1 .. length(bytes) by part loop
    perform pg_notify('realtime_changes', concat(
      nextval('realtime_host.parts'),
      case when start + part > length(bytes) then '.' else '+' end,
      encode(substr(bytes, start, part), 'base64')
    ));
  end loop;
end
$$;

-- Takes on a person's role and claims until the transaction ends.
-- Claims without a role are a visitor's: an empty role would be the database's owner.
create function realtime_host.become(claims jsonb) returns void language plpgsql set search_path = '' as $$
declare
  person_role text := coalesce(claims ->> 'role', 'anon');
begin
  perform set_config('request.jwt.claims', claims::text, true),
    set_config('request.jwt.claim.sub', coalesce(claims ->> 'sub', ''), true),
    set_config('request.jwt.claim.role', person_role, true),
    set_config('role', person_role, true);
end
$$;

-- What a person may do in a private channel, by the policies on realtime.messages: which kinds of
-- messages they hear (select) and send (insert). Tried out on rows that never stay.
create function realtime_host.channel_rights(topic text, claims jsonb) returns jsonb language plpgsql as $$
declare
  probes uuid[];
  hears text[];
  sends text[] := '{}';
  kind text;
begin
  begin
    perform set_config('realtime.topic', topic, true);
    with tried as (
      insert into realtime.messages (topic, extension, private)
      values (topic, 'broadcast', true), (topic, 'presence', true)
      returning id
    )
    select array_agg(id) into probes from tried;
    perform realtime_host.become(claims);
    select array_agg(extension) into hears from realtime.messages where id = any (probes);
    foreach kind in array array['broadcast', 'presence'] loop
      begin
        insert into realtime.messages (topic, extension, private) values (topic, kind, true);
        sends := sends || kind;
      exception when insufficient_privilege then
        null;
      end;
    end loop;
    raise exception using errcode = 'LIVE0';
  exception when sqlstate 'LIVE0' then
    null;
  end;
  return jsonb_build_object('hears', coalesce(hears, '{}'), 'sends', sends);
end
$$;
