"""The authentication and the bundle service, which tell the device who plays and where the game server is."""

from __future__ import annotations

from hashlib import md5
from traceback import print_exc
from typing import Any, Callable, Iterable, Sequence

from ..bundles import SUFFIX
from ..errors import FACEBOOK_CREDENTIALS_ARE_NOT_SET, FILES_UNAVAILABLE, UNKNOWN, Refusal
from ..fields import Record
from ..game import Game
from ..records.bundles import EngineManifestDeviceInfo, ManifestDto
from ..records.login import (
    AuthenticateExtResultHintDto, AuthenticateExtResultSuccessDto, AuthenticateInput, AuthenticateOutput,
    AuthRequestDto, AuthResponseDto, ClusterBlock, ClusterUserId, ConnectToGlobalIdInput, ConnectToGlobalIdOutput,
    DeviceAuthAction, DeviceAuthState, DeviceUser, ExplicitLoginData, FacebookIdsInput, FacebookIdsOutput,
    FailAuthExtResultDto, GameCluster, GetActionLinkInput, GetManifestInput, GlobalAuthCredentials, IntroScreenData,
    PrimaryCredentials, ProcessActionOutput, ReplaceClusterBlockParams, ReplaceConnectionDataParams,
    SetAllowShowProfileInput, SetClusterParams, SetFacebookInviterInput, SetFacebookInviterOutput)
from ..records.player import User
from ..saving import Unreadable, print_word
from ..wire import from_json, to_json
from .accounts import Accounts, user_of
from .second_world import SecondWorld, description_and_hash
from .games import Games

# The server can send actions with its answer, which the client then carries out. These are their types.
REPLACE_CLUSTER_BLOCK = 1  # replace all that the device knows of a world: its address and the player's account
REPLACE_CONNECTION_DATA = 2  # replace only the address of a world
SET_CURRENT_CLUSTER = 10  # switch to a world
SAVE_STATE = 200  # save the changes on the device

PROCEED = 0  # the answer to an action of the client that lets it continue

# The type of the web page for players who have forgotten their password.
FORGOT_PASSWORD = 3


class LoginServices:
    def __init__(self, game: Game, second_world: SecondWorld | None) -> None:
        """Maps each method of the sign-in to the function that answers it. `second_world` is None if the server has
        only one world."""
        self._game = game
        self._world = game.world
        self.games = Games(game)
        self._accounts = Accounts(self.games, second_world)
        # A test can set the answer to the next sign-in here. It has the JSON form of an AuthResponseDto.
        self.next_answer: dict[str, Any] | None = None
        self._authentication: dict[str, Callable[[AuthRequestDto], AuthResponseDto]] = {
            "AuthenticateExtended": self._authenticate,
            "Logoff": self._log_off,
            "GetClustersInfo": lambda request: AuthResponseDto(Actions=self._new_addresses(request.DeviceAuthState)),
            "ConnectToGlobalId": self._connect_to_global_id,
            "GetActionLinkExt": self._page,
            "ProcessAction": lambda request: make_auth_response(ProcessActionOutput(SequenceAction=PROCEED)),
            "SetAllowShowProfileExt": self._set_incognito,
            "ConnnectToFacebookEx": self._connect_to_facebook,
            "SetFacebookInviterExt": lambda request: make_auth_response(
                SetFacebookInviterOutput(InviterUserId=int(SetFacebookInviterInput(request.Value).InviterId))),
        }
        # This server has nothing to do for these methods, so the client gets an empty answer.
        for method in ("SetDeviceTokenExt", "SendConfirmationEmailExt", "Get404"):
            self._authentication[method] = lambda request: make_auth_response()

    def authentication(self, method: str, body: bytes) -> str:
        """Answers a request to the authentication service, and returns the answer as JSON. Most answers are in an
        envelope (AuthResponseDto) that also has actions for the client. If the request is refused, its member `Fail`
        has the reason."""
        sent = from_json(body.decode())
        # The client expects the next three answers without an AuthResponseDto around them.
        if method == "GetWelcomeScreenData":
            return to_json(IntroScreenData(UsersCount=len(self._game.players)).data)
        if method == "LogRequiredBunldesDownload":
            return "{}"
        if method == "GetClustersSocialIdsForFacebookIds":
            return to_json(self._find_friends(FacebookIdsInput(sent).FacebookIds).data)
        if method not in self._authentication:
            raise Refusal(UNKNOWN, f"The authentication service has no method {method}")
        AuthRequestDto.check(sent)
        request = AuthRequestDto(sent)
        try:
            return to_json(self._authentication[method](request).data)
        except Refusal as refusal:
            return to_json(AuthResponseDto(
                Actions=[], Fail=FailAuthExtResultDto(Code=refusal.code, Message=refusal.message)).data)

    def bundles(self, method: str, body: bytes) -> str:
        """Returns the list of the files that the client downloads, called bundles. The client sends the hash of the
        list that it already has. If this list is still up to date, the answer contains only its hash."""
        if method != "GetBundlesManifest":
            raise Refusal(UNKNOWN, f"The bundle service has no method {method}")
        sent = from_json(body.decode())
        GetManifestInput.check(sent)
        manifest = to_json(self._world.manifest(self._game.address).data)
        digest = md5(manifest.encode()).hexdigest()
        is_known = GetManifestInput(sent).KnownHash == digest
        return to_json(ManifestDto(
            DeviceSpecificInfo=EngineManifestDeviceInfo(Suffix=SUFFIX),
            ManifestSerialized=None if is_known else manifest, ManifestHash=digest).data)

    def _page(self, request: AuthRequestDto) -> AuthResponseDto:
        """Returns the address of a web page for the player, such as the one for a forgotten password. The other
        addresses of this server contain a secret, so that nobody else on this machine can play. The address of a web
        page doesn't, because others may see it in the browser."""
        sent = GetActionLinkInput(request.Value or {})
        action = sent.Action or 0
        if action == FORGOT_PASSWORD:
            # The player has forgotten the password, so the next sign-in works with any password. Only accounts with an
            # e-mail address have a password. If there are none, the player gets page 0, which says so.
            self._accounts.has_forgotten_password = self._accounts.has_mails()
            action = action if self._accounts.has_forgotten_password else 0
        site = self._game.address.partition("/")[0]
        return AuthResponseDto(Actions=[], Value=f"http://{site}/page/{action}/{sent.Locale or 'en'}")

    def _authenticate(self, request: AuthRequestDto) -> AuthResponseDto:
        """Signs the player in to one of the games, and returns the keys for the game server. If the player has to enter
        a password first, the answer has only the e-mail address. If the game of the second world can't be read, the
        player goes to the first world. A login with an e-mail address is refused then, because the address may belong
        to the game that can't be read."""
        AuthenticateInput.check(request.Value or {}, "AuthenticateCmd::Input")
        if self.next_answer is not None:
            test_answer = self.next_answer
            self.next_answer = None
            return AuthResponseDto(test_answer)
        device_state = request.DeviceAuthState
        login = AuthenticateInput(request.Value).ExplicitLoginData or ExplicitLoginData()
        try:
            games, key, email = self._accounts.choose_game(device_state, login)
        except Unreadable as error:
            print_exc()
            print_word(error.word_elsewhere)  # The client tells the player why.
            if login.GlobalCredentials:
                raise Refusal(FILES_UNAVAILABLE, "The game of the other world can't be read") from error
            first_world = ExplicitLoginData(ClusterId=self.games.cluster_id)
            games, key, email = self._accounts.choose_game(device_state, first_world)
        if email is not None:  # The player has to enter the password.
            actions = [*self._new_addresses(device_state), *action_to_enter_world(device_state, games)]
            return make_auth_response(AuthenticateOutput(Hint=AuthenticateExtResultHintDto(Email=email)),
                                      with_save_action(actions))
        is_locale_chosen = has_chosen_language(request, games.current.user.SocialData.Locale)
        user = start_playing(games, key, request.DeviceLocale or "en-US", is_locale_chosen)
        account = games.current.world["Account"]
        return make_auth_response(AuthenticateOutput(Success=AuthenticateExtResultSuccessDto(
            SocialData=user.SocialData, GameAuthKey=account["GameAuthKey"], GameAuthSeed=account["GameAuthSeed"])),
            self._actions(device_state, games))

    def _playing(self, request: AuthRequestDto) -> Games:
        """Returns the games of the world that the device uses. Refuses the request if the device's account doesn't
        belong to the current game. This happens after another device has opened a different game. If the server
        accepted the request, the request would change the wrong account."""
        device_state = request.DeviceAuthState
        games = self._accounts.games_of(device_state and device_state.CurrentClusterId)
        user = user_of(device_state, games)
        if user and user.Credentials and user.Credentials.AuthKey != games.key:
            games.current.refuse_old_session()
        return games

    def _log_off(self, request: AuthRequestDto) -> AuthResponseDto:
        """Logs the player out, and tells the device to forget the account. Guests can't return to the game afterwards.
        Players with an e-mail address can return, so the device keeps the address."""
        games = self._playing(request)
        game = games.current
        cluster, digest = description_and_hash(game.world, game.address)
        block = ClusterBlock(ClusterHash=digest, Cluster=cluster)  # replaces what the device knows of this world
        with game.lock:
            if not games.is_linked:
                game.state.IsLeft = True
            elif mail := game.state.Mail:  # The device keeps only the address, without the key.
                block.NonGuest = DeviceUser(
                    Credentials=PrimaryCredentials(Id=game.world["Account"]["Id"]),
                    GlobalCredentials=GlobalAuthCredentials(Email=mail.Email))
                block.Guest = other_guest(request.DeviceAuthState, games)
            game.save_deed()
        return make_auth_response(actions=with_save_action([replace_block(block)]))

    def _connect_to_global_id(self, request: AuthRequestDto) -> AuthResponseDto:
        """Links the game with an e-mail address and a password. The address counts as confirmed at once, because this
        server sends no mail."""
        ConnectToGlobalIdInput.check(request.Value)
        wanted = ConnectToGlobalIdInput(request.Value)
        games = self._playing(request)
        game = games.current
        with game.lock:
            self._accounts.link(games, wanted.GlobalCredentials, wanted.CreateNewAccount)
            # `IsLeft` is true if a guest has logged out. The client then forgets the guest's account and can't send
            # this request. So if it does, it never got the answer to the logout, and the guest is still playing.
            game.state.IsLeft = None
            game.user.SocialData.SocialEmail = wanted.GlobalCredentials.Email
            game.user.SocialData.IsApproved = True
            game.save_deed()
        actions = self._actions(request.DeviceAuthState, games)
        return make_auth_response(ConnectToGlobalIdOutput(Confirmed=True), actions)

    def _set_incognito(self, request: AuthRequestDto) -> AuthResponseDto:
        """Sets whether other players can see the player's profile."""
        SetAllowShowProfileInput.check(request.Value)
        game = self._playing(request).current
        with game.lock:
            game.user.SocialData.IncognitoMode = not SetAllowShowProfileInput(request.Value).AllowShow
            game.save_deed()
        return make_auth_response()

    def _connect_to_facebook(self, request: AuthRequestDto) -> AuthResponseDto:
        """Links the game with the Facebook account with which the device is logged in."""
        if request.CurrentLoggedFbUser is None:
            raise Refusal(FACEBOOK_CREDENTIALS_ARE_NOT_SET, "Nobody is logged in to the network")
        games = self._playing(request)
        with games.current.lock:
            games.current.state.Facebook = request.CurrentLoggedFbUser
            games.current.save_deed()
        return AuthResponseDto(Actions=self._actions(request.DeviceAuthState, games), Value={})

    def _find_friends(self, facebook_ids: Iterable[int]) -> FacebookIdsOutput:
        """Returns which of the player's friends on Facebook play this game. `facebook_ids` are the friends. In this
        game, other players have the same id on Facebook as in the game."""
        player_ids = {note.Id for note in self._game.players}
        cluster = self._world["Cluster"]["Id"]
        return FacebookIdsOutput(FacebookIdToSocialId={
            each: [ClusterUserId(SocialId=each, Cluster=cluster)] for each in facebook_ids if each in player_ids})

    def _new_addresses(self, device_state: DeviceAuthState | None) -> list[DeviceAuthAction]:
        """Returns the actions that tell the device the addresses of those worlds whose address it doesn't know yet."""
        return [action for cluster in self._accounts.clusters() for action in address_actions(device_state, *cluster)]

    def _actions(self, device_state: DeviceAuthState | None, games: Games) -> list[DeviceAuthAction]:
        """Returns the actions that tell the device what to store after a sign-in: the account of the current game, the
        world in which the player is, and the addresses of the worlds. Leaves out what the device already knows.

        The client calls a world a cluster. For each one, the device stores a block with the player's account and the
        address."""
        game = games.current
        cluster, digest = description_and_hash(game.world, game.address)
        user = DeviceUser(Credentials=PrimaryCredentials(Id=game.world["Account"]["Id"], AuthKey=games.key),
                          GlobalCredentials=game.state.Mail, FacebookCredentials=game.state.Facebook)
        block = ClusterBlock(ClusterHash=digest, Cluster=cluster)
        if games.is_linked:
            block.NonGuest, block.Guest = user, other_guest(device_state, games)
        else:
            block.Guest = user

        known = device_state and device_state.ClusterIdToBlock.get(cluster.Id)
        is_known = known and (known.Guest, known.NonGuest) == (block.Guest, block.NonGuest)
        addresses = self._new_addresses(device_state)
        if is_known:
            return with_save_action([*action_to_enter_world(device_state, games), *addresses])
        # `block` already contains the address of this world, so leave out the separate action with this address.
        addresses = [action for action in addresses if cluster_of(action) != cluster.Id]
        return with_save_action([replace_block(block), *action_to_enter_world(device_state, games), *addresses])


def other_guest(device_state: DeviceAuthState | None, games: Games) -> DeviceUser | None:
    """Returns the guest account that the device has stored for this world. Returns None if there is none, or if it is
    the account of the current game. When a player signs in with an e-mail address, the answer must contain the guest
    account. Otherwise the device would forget it, and the player couldn't return to the guest's game.

    The result has no id, because all games of a world have the same one. With it, the device would show the name of the
    current base as that of the guest."""
    block = device_state.ClusterIdToBlock.get(games.cluster_id) if device_state else None
    credentials = block.Guest.Credentials if block and block.Guest else None
    if credentials is None or credentials.AuthKey == games.key:
        return None
    return DeviceUser(Credentials=PrimaryCredentials(AuthKey=credentials.AuthKey))


def has_chosen_language(request: AuthRequestDto, last_locale: str | None) -> bool:
    """Returns true if the player has chosen a language on the title screen. The request only contains the client's
    current language. It can also be the language of the device or of an earlier game. So returns false if it is the
    device's language or that of the last game (`last_locale`), or if the device knows an account."""
    state = request.DeviceAuthState
    if state and any(block.Guest or block.NonGuest for _, block in state.ClusterIdToBlock.items()):
        return False
    device = AuthenticateInput(request.Value).DeviceData
    return bool(request.DeviceLocale and device and device.DeviceLocale
                and request.DeviceLocale not in (device.DeviceLocale, last_locale))


def start_playing(games: Games, key: str | None, locale: str, is_locale_chosen: bool) -> User:
    """Continues the game with this key, or starts a new one if `key` is None. Returns its player. The game keeps its
    language, unless the player has chosen another one."""
    game = games.current
    with game.lock:
        games.play(key)
        # `IsLeft` is true if the guest of this game has logged out. The client then forgets the key of the game. If it
        # still knows the key, it never got the answer to the logout, and the guest is still playing.
        if game.state.IsLeft:
            game.state.IsLeft = None
            game.save_soon()
        user = game.user
        if is_locale_chosen or not user.SocialData.Locale:
            game.data.UserGameSettings.LocaleName = user.SocialData.Locale = locale
        # This server sends no mail, so every e-mail address counts as confirmed.
        if game.state.Mail:
            user.SocialData.IsApproved = True
        return user


def make_auth_response(value: Record | None = None, actions: Sequence[DeviceAuthAction] = ()) -> AuthResponseDto:
    return AuthResponseDto(Actions=actions, Value=value and value.data)


def address_actions(device_state: DeviceAuthState | None, cluster: GameCluster, digest: str) -> list[DeviceAuthAction]:
    """Returns the action that tells the device the address of a world, or none if the device knows it. If the device
    has no block for this world yet, the action creates one."""
    known = device_state.ClusterIdToBlock.get(cluster.Id) if device_state else None
    if known is None:
        return [replace_block(ClusterBlock(ClusterHash=digest, Cluster=cluster))]
    if known.ClusterHash == digest:
        return []
    return [DeviceAuthAction(Type=REPLACE_CONNECTION_DATA, ReplaceConnectionDataParams=ReplaceConnectionDataParams(
        ClusterHash=digest, Cluster=cluster))]


def replace_block(block: ClusterBlock) -> DeviceAuthAction:
    return DeviceAuthAction(Type=REPLACE_CLUSTER_BLOCK, ReplaceClusterBlockParams=ReplaceClusterBlockParams(
        ClusterId=block.Cluster.Id, ClusterBlock=block))


def cluster_of(action: DeviceAuthAction) -> int:
    """Returns the id of the world that an action is about."""
    changed = action.ReplaceClusterBlockParams
    return changed.ClusterId if changed else action.ReplaceConnectionDataParams.Cluster.Id


def action_to_enter_world(device_state: DeviceAuthState | None, games: Games) -> list[DeviceAuthAction]:
    """Returns the action that lets the device switch to the world of `games`, or none if the device is in this world
    already."""
    if device_state and device_state.CurrentClusterId == games.cluster_id:
        return []
    return [DeviceAuthAction(Type=SET_CURRENT_CLUSTER, SetClusterParams=SetClusterParams(ClusterId=games.cluster_id))]


def with_save_action(actions: list[DeviceAuthAction]) -> list[DeviceAuthAction]:
    """Adds the action that lets the device save the changes, if there are any."""
    return [*actions, DeviceAuthAction(Type=SAVE_STATE)] if actions else []
