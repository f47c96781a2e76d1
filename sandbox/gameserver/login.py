"""The authentication and the bundle service: who the device is, and where it may play."""

from __future__ import annotations

from hashlib import md5
from typing import Any, Callable, Iterable, Sequence

from .bundles import SUFFIX
from .errors import (
    FACEBOOK_CREDENTIALS_ARE_NOT_SET, GLOBAL_USER_VALIDATION_FAILED, INVALID_CLUSTER_ID, UNKNOWN, Refusal)
from .fields import Record
from .frontier import Frontier, described
from .game import Game
from .opening import begin_anew
from .records.bundles import EngineManifestDeviceInfo, ManifestDto
from .records.login import (
    AuthenticateExtResultHintDto, AuthenticateExtResultSuccessDto, AuthenticateInput, AuthenticateOutput,
    AuthRequestDto, AuthResponseDto, ClusterBlock, ClusterUserId, ConnectToGlobalIdInput, ConnectToGlobalIdOutput,
    DeviceAuthAction, DeviceAuthState, DeviceUser, ExplicitLoginData, FacebookIdsInput, FacebookIdsOutput,
    FailAuthExtResultDto, GameCluster, GetActionLinkInput, GetManifestInput, GlobalAuthCredentials,
    IntroScreenData, PrimaryCredentials, ProcessActionOutput, ReplaceClusterBlockParams,
    ReplaceConnectionDataParams, SetAllowShowProfileInput, SetClusterParams, SetFacebookInviterInput,
    SetFacebookInviterOutput)
from .wire import from_json, to_json

# Kinds of action that an answer asks the client to carry out.
REPLACE_CLUSTER_BLOCK = 1
REPLACE_CONNECTION_DATA = 2
SET_CURRENT_CLUSTER = 10
SAVE_STATE = 200

PROCEED = 0


class LoginServices:
    def __init__(self, game: Game, frontier: Frontier | None) -> None:
        self._game = game
        self._world = game.world
        self._frontier = frontier
        # What a test wants the next authentication to say, in wire form.
        self.next_answer: dict[str, Any] | None = None
        self._authentication: dict[str, Callable[[AuthRequestDto], AuthResponseDto]] = {
            "AuthenticateExtended": self._authenticate,
            "Logoff": self._log_off,
            "GetClustersInfo": lambda request: AuthResponseDto(Actions=self._describe_cluster(request.DeviceAuthState)),
            "ConnectToGlobalId": self._connect_to_global_id,
            "GetActionLinkExt": self._page,
            "ProcessAction": lambda request: answer(ProcessActionOutput(SequenceAction=PROCEED)),
            "SetAllowShowProfileExt": self._set_incognito,
            "ConnnectToFacebookEx": self._connect_to_facebook,
            "SetFacebookInviterExt": lambda request: answer(
                SetFacebookInviterOutput(InviterUserId=int(SetFacebookInviterInput(request.Value).InviterId))),
        }
        for method in ("SetDeviceTokenExt", "SendConfirmationEmailExt", "Get404"):
            self._authentication[method] = lambda request: answer()

    def authentication(self, method: str, body: bytes) -> str:
        """Answers in the envelope that carries the actions; what is refused stands in `f`."""
        sent = from_json(body.decode())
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
            return to_json(self._answer_for_all(method, request).data)
        except Refusal as refusal:
            return to_json(AuthResponseDto(
                Actions=[], Fail=FailAuthExtResultDto(Code=refusal.code, Message=refusal.message)).data)

    def _answer_for_all(self, method: str, request: AuthRequestDto) -> AuthResponseDto:
        """The world that the device plays in, or wants to, answers. It learns of the other one as well."""
        if self._frontier is None:
            return self._authentication[method](request)
        held = request.DeviceAuthState
        wanted = held and held.CurrentClusterId
        if method == "AuthenticateExtended" and (login := AuthenticateInput(request.Value or {}).ExplicitLoginData):
            wanted = login.ClusterId or (self._world_of(login.GlobalCredentials) if login.GlobalCredentials else wanted)
        is_there = wanted == self._frontier.id
        answer = (self._frontier.app.login if is_there else self)._authentication[method](request)
        if method in ("AuthenticateExtended", "GetClustersInfo"):
            news = describe(held, *(self._cluster() if is_there else self._frontier.cluster()))
            answer.Actions = [*answer.Actions, *news, *([DeviceAuthAction(Type=SAVE_STATE)] if news else [])]
        return answer

    def _world_of(self, mail: GlobalAuthCredentials) -> int:
        """Where somebody has that account; else the first one, which refuses him. Who has it there can go on also while
        the game of the other one can't be read."""
        first = self._world["Cluster"]["Id"]
        if mail.data == self._game.state.Mail:
            return first
        return self._frontier.id if mail.data == self._frontier.app.game.state.Mail else first

    def bundles(self, method: str, body: bytes) -> str:
        if method != "GetBundlesManifest":
            raise Refusal(UNKNOWN, f"The bundle service has no method {method}")
        sent = from_json(body.decode())
        GetManifestInput.check(sent)
        manifest = to_json(self._world.manifest(self._game.address).data)
        digest = md5(manifest.encode()).hexdigest()
        known = GetManifestInput(sent).KnownHash == digest
        return to_json(ManifestDto(
            DeviceSpecificInfo=EngineManifestDeviceInfo(Suffix=SUFFIX),
            ManifestSerialized=None if known else manifest, ManifestHash=digest).data)

    def _page(self, request: AuthRequestDto) -> AuthResponseDto:
        """Of the site without the secret, which a browser would show to others."""
        sent = GetActionLinkInput(request.Value or {})
        site = self._game.address.partition("/")[0]
        return AuthResponseDto(Actions=[], Value=f"http://{site}/page/{sent.Action or 0}/{sent.Locale or 'en'}")

    def _authenticate(self, request: AuthRequestDto) -> AuthResponseDto:
        """A test can put its own answer in place of ours, with a question or a refusal."""
        AuthenticateInput.check(request.Value or {}, "AuthenticateCmd::Input")
        if self.next_answer is not None:
            told, self.next_answer = self.next_answer, None
            return AuthResponseDto(told)
        login = AuthenticateInput(request.Value).ExplicitLoginData
        self._check_login(login)
        account = self._world["Account"]
        names_himself = login and (login.NewGuest or login.GlobalCredentials or login.FacebookCredentials)
        if not names_himself and (email := self._logged_out(request.DeviceAuthState)):
            return answer(AuthenticateOutput(Hint=AuthenticateExtResultHintDto(Email=email)))
        with self._game.lock:
            if login is not None and login.NewGuest and (
                    self._is_guest(request.DeviceAuthState) or self._game.state.IsLeft):
                begin_anew(self._game)  # The player knows that the game he has is lost.
            user = self._game.user
            if not user.SocialData.Locale:  # a new player speaks his device's language
                user.SocialData.Locale = request.DeviceLocale or "en-US"
            if self._game.state.Mail is not None:
                user.SocialData.IsApproved = True
        return answer(AuthenticateOutput(Success=AuthenticateExtResultSuccessDto(
            SocialData=user.SocialData, GameAuthKey=account["GameAuthKey"], GameAuthSeed=account["GameAuthSeed"])),
            self._actions(request.DeviceAuthState))

    def _log_off(self, request: AuthRequestDto) -> AuthResponseDto:
        """The device forgets who played. He comes back with his password, a guest doesn't."""
        cluster, digest = self._cluster()
        block = ClusterBlock(ClusterHash=digest, Cluster=cluster)
        with self._game.lock:
            self._game.start_session()
            if self._is_guest(request.DeviceAuthState):
                self._game.state.IsLeft = True
            elif mail := self._game.state.Mail:
                block.NonGuest = DeviceUser(
                    Credentials=PrimaryCredentials(Id=self._world["Account"]["Id"]),
                    GlobalCredentials=GlobalAuthCredentials(Email=GlobalAuthCredentials(mail).Email))
            self._game.changed()
        return answer(None, [replace_block(block), DeviceAuthAction(Type=SAVE_STATE)])

    def _connect_to_global_id(self, request: AuthRequestDto) -> AuthResponseDto:
        """Binds the player to an e-mail address. It counts as confirmed, as nobody sends letters here."""
        ConnectToGlobalIdInput.check(request.Value)
        wanted = ConnectToGlobalIdInput(request.Value)
        credentials = wanted.GlobalCredentials
        if not wanted.CreateNewAccount and credentials.data != self._game.state.Mail:
            raise Refusal(GLOBAL_USER_VALIDATION_FAILED, "Wrong e-mail address or password")
        with self._game.lock:
            self._game.state.Mail = credentials.data
            self._game.state.IsLeft = None  # the guest never learned that he was logged out
            self._game.user.SocialData.SocialEmail = credentials.Email
            self._game.user.SocialData.IsApproved = True
            self._game.changed()
        return answer(ConnectToGlobalIdOutput(Confirmed=True), self._actions(request.DeviceAuthState))

    def _set_incognito(self, request: AuthRequestDto) -> AuthResponseDto:
        SetAllowShowProfileInput.check(request.Value)
        with self._game.lock:
            self._game.user.SocialData.IncognitoMode = not SetAllowShowProfileInput(request.Value).AllowShow
            self._game.changed()
        return answer()

    def _connect_to_facebook(self, request: AuthRequestDto) -> AuthResponseDto:
        if request.CurrentLoggedFbUser is None:
            raise Refusal(FACEBOOK_CREDENTIALS_ARE_NOT_SET, "Nobody is logged in to the network")
        with self._game.lock:
            self._game.state.Facebook = request.CurrentLoggedFbUser.data
            self._game.changed()
        return AuthResponseDto(Actions=self._actions(request.DeviceAuthState), Value={})

    def _find_friends(self, facebook_ids: Iterable[int]) -> FacebookIdsOutput:
        """The other players have the same ids in the network as in the game."""
        known = {note.Id for note in self._game.players}
        cluster = self._world["Cluster"]["Id"]
        return FacebookIdsOutput(FacebookIdToSocialId={
            each: [ClusterUserId(SocialId=each, Cluster=cluster)] for each in facebook_ids if each in known})

    def _check_login(self, login: ExplicitLoginData | None) -> None:
        """Every device plays the one player; an e-mail account has to be the player's own."""
        if login is None:
            return
        if login.ClusterId not in (None, self._world["Cluster"]["Id"]):
            raise Refusal(INVALID_CLUSTER_ID, "There is no such game server")
        mail = login.GlobalCredentials
        if mail is not None and mail.data != self._game.state.Mail:
            raise Refusal(GLOBAL_USER_VALIDATION_FAILED, "Wrong e-mail address or password")

    def _is_guest(self, held: DeviceAuthState | None) -> bool:
        block = held and held.ClusterIdToBlock.get(self._world["Cluster"]["Id"])
        return bool(block and block.Guest)

    def _logged_out(self, held: DeviceAuthState | None) -> str | None:
        """The address of who has to tell his password."""
        block = held and held.ClusterIdToBlock.get(self._world["Cluster"]["Id"])
        user = block and block.NonGuest
        return user.GlobalCredentials.Email if user and not user.Credentials.AuthKey else None

    def _describe_cluster(self, held: DeviceAuthState | None) -> list[DeviceAuthAction]:
        """A device that nobody plays on learns only where he could."""
        block = held and held.ClusterIdToBlock.get(self._world["Cluster"]["Id"])
        if self._logged_out(held):
            return describe(held, *self._cluster())
        if block and (block.Guest or block.NonGuest):
            return self._actions(held)
        cluster, digest = self._cluster()
        return [replace_block(ClusterBlock(ClusterHash=digest, Cluster=cluster))]

    def _cluster(self) -> tuple[GameCluster, str]:
        return described(self._world, self._game.address)

    def _actions(self, held: DeviceAuthState | None) -> list[DeviceAuthAction]:
        """What the device has to change in what it holds; nothing when it is up to date."""
        cluster, digest = self._cluster()
        account = self._world["Account"]
        mail, facebook = self._game.state.Mail, self._game.state.Facebook
        user = DeviceUser(Credentials=PrimaryCredentials(Id=account["Id"], AuthKey=account["AuthKey"]),
                          GlobalCredentials=mail, FacebookCredentials=facebook)
        block = ClusterBlock(ClusterHash=digest, Cluster=cluster)
        place = "NonGuest" if mail or facebook else "Guest"  # Whoever can log in elsewhere is no guest any more.
        setattr(block, place, user)

        known = held and held.ClusterIdToBlock.get(cluster.Id)
        actions = []
        if not known or getattr(known, place) != user:
            actions.append(replace_block(block))
        else:
            actions += describe(held, cluster, digest)
        if not held or held.CurrentClusterId != cluster.Id:
            actions.append(DeviceAuthAction(
                Type=SET_CURRENT_CLUSTER, SetClusterParams=SetClusterParams(ClusterId=cluster.Id)))
        return actions + [DeviceAuthAction(Type=SAVE_STATE)] if actions else []


def answer(value: Record | None = None, actions: Sequence[DeviceAuthAction] = ()) -> AuthResponseDto:
    return AuthResponseDto(Actions=actions, Value=value and value.data)


def describe(held: DeviceAuthState | None, cluster: GameCluster, digest: str) -> list[DeviceAuthAction]:
    """Where that world is, unless the device knows."""
    known = held and held.ClusterIdToBlock.get(cluster.Id)
    if known is None:
        return [replace_block(ClusterBlock(ClusterHash=digest, Cluster=cluster))]
    if known.ClusterHash == digest:
        return []
    return [DeviceAuthAction(Type=REPLACE_CONNECTION_DATA, ReplaceConnectionDataParams=ReplaceConnectionDataParams(
        ClusterHash=digest, Cluster=cluster))]


def replace_block(block: ClusterBlock) -> DeviceAuthAction:
    return DeviceAuthAction(Type=REPLACE_CLUSTER_BLOCK, ReplaceClusterBlockParams=ReplaceClusterBlockParams(
        ClusterId=block.Cluster.Id, ClusterBlock=block))
