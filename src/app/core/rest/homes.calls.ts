/*
 * Maps the operations on homes, their members, join requests and WiFi routers to cloud paths. The
 * entries keep no state: they pass a body or query and the `ok` and `err` callbacks on to `get`,
 * `post` or `postCall`, with options for the loader, messages and the expected shape of the
 * answer. Where `about` or a third `postCall` argument is given, it names the ids of the records
 * that the request concerns.
 */
import { schemas } from './answer-schemas';
import { Home, HomeMember, JoinRequest } from '../model/home';
import { Err, Ok } from '../model/http-error';
import { get, post, postCall, readOnly, url } from './calls';

/**
 * The field names, `joine_request_data` included, are those of the parsed answer, so they cannot
 * be renamed here alone.
 */
export interface HomeSearch {
  home_data: Home[];
  own_or_joined_home: { _id: string }[];
  joine_request_data: { home: string }[];
}

/**
 * Shared by the create, edit and delete entries below: these three differ in the body that the
 * caller passes, not in the path.
 */
const postWifiRouter = postCall<object>('homes/wifi');

export const homeCalls = {
  getUserHomes: (ok: Ok<Home[]>, err: Err, loader = true, quiet = false) =>
    get('homes/myhomes?append=wifi_details,prim_user,other_users', ok, err, {
      loader,
      quiet,
      schema: schemas.homes,
    }),
  // The query decides the shape of the answer of `homes/myhomes`: a list, one home or plain ids.
  // The schema has to change together with the query.
  getAHomeBasic: (homeId: string, ok: Ok<Home>, err: Err, loader = true, quiet = false) =>
    get(url`homes/myhomes?id=${homeId}`, ok, err, { loader, quiet, schema: schemas.home }),
  getUserHomeIdsOnly: (ok: Ok<string[]>, err: Err, loader = true) =>
    get('homes/myhomes?only_ids=true', ok, err, { loader, schema: schemas.ids }),
  postCheckExisting: postCall<{ name: string }>('homes/check_existing', readOnly),
  postEditHome: postCall<{ display_name: string; home: string; lati?: string; longi?: string }>(
    'homes/myhomes',
    {},
    ({ home }) => [home],
  ),
  // `noLoader` is the reverse of the `loader` parameter of the reads: passing true hides the
  // loader here.
  postDeleteHome: (body: { home: string }, ok: Ok, err: Err, noLoader = false, quiet = false) =>
    post('homes/myhomes/delete', body, ok, err, { loader: !noLoader, quiet, about: [body.home] }),
  postTriggerLockHome: postCall<{ home_id: string; mode: boolean }>(
    'homes/trigger_away_mode',
    {},
    ({ home_id }) => [home_id],
  ),

  getJoinRequests: (ok: Ok<JoinRequest[]>, err: Err, loader = true) =>
    get('homes/my_home_join_requests', ok, err, { loader, schema: schemas.joinRequests }),
  // Unlike the reads, this shows no loader by default. `about` carries the id of the join request,
  // not that of a home.
  postApproveJoinRequest: (
    body: { req_id: string; status: 'confirm' | 'deleted'; notification_id?: string },
    ok: Ok,
    err: Err,
    showLoader = false,
  ) =>
    post('homes/my_home_join_requests', body, ok, err, {
      loader: showLoader,
      about: [body.req_id],
    }),
  getSearchHome: (text: string, ok: Ok<HomeSearch>, err: Err, loader = true, quiet = false) =>
    get(url`homes/search_home_for_join?searchstr=${text}`, ok, err, {
      loader,
      quiet,
      schema: schemas.homeSearch,
    }),
  postJoinRequest: postCall<{ home: string }>('homes/request_join'),
  // Leaving a home is sent as a GET, so `isWrite` has to mark it as a change; the HTTP method
  // would not tell.
  getQuitHome: (homeId: string, ok: Ok, err: Err) =>
    get(url`homes/quit_home?home_id=${homeId}`, ok, err, { isWrite: true }),
  /** `user` is an e-mail address or phone number. */
  postAddUserToHome: postCall<{ home: string; user: string }, { user_data: HomeMember }>(
    'homes/add_user_to_home',
  ),
  postRemoveUser: (
    body: { user: string; home: string },
    ok: Ok,
    err: Err,
    noLoader = false,
    quiet = false,
  ) => post('homes/remove_user', body, ok, err, { loader: !noLoader, quiet }),
  /** `new_user` is an e-mail address. */
  postChangePrimeUser: postCall<{ new_user: string; home_id: string }>('homes/change_prim_user'),

  postCreateWifiRouter: postWifiRouter,
  postEditWifiRouter: postWifiRouter,
  postDeleteWifiRouter: postWifiRouter,
};
