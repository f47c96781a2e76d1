"""The accounts on this server in both worlds. It decides which game a sign-in leads to."""

from __future__ import annotations

from traceback import print_exc
from typing import Iterator, NamedTuple

from ..errors import EMAIL_IN_USE, GLOBAL_ID_IS_BOUND, GLOBAL_USER_VALIDATION_FAILED, INVALID_CLUSTER_ID, Refusal
from ..records.login import DeviceAuthState, DeviceUser, ExplicitLoginData, GameCluster, GlobalAuthCredentials
from ..saving import Unreadable
from .frontier import Frontier, described
from .games import Games


class Way(NamedTuple):
    """The game to which a sign-in leads. Without a key, a new game begins. With an e-mail address, the player has to
    enter the password first."""

    games: Games
    key: str | None
    email: str | None = None


class Account(NamedTuple):
    """A game that belongs to an e-mail address."""

    games: Games
    key: str
    mail: GlobalAuthCredentials


class Accounts:
    def __init__(self, games: Games, frontier: Frontier | None) -> None:
        self._first = games
        self._frontier = frontier
        # True after the player has asked for a new password. The next sign-in then accepts any password, because only
        # the player can ask on this machine.
        self.has_forgotten = False

    def clusters(self) -> list[tuple[GameCluster, str]]:
        """Returns the descriptions of all worlds, even if a game can't be read."""
        game = self._first.current
        return [described(game.world, game.address), *([self._frontier.cluster()] if self._frontier else [])]

    def games_of(self, cluster_id: int | None) -> Games:
        """Returns the games of a world. The default is the first world."""
        if self._frontier is not None and cluster_id == self._frontier.id:
            return self._frontier.open().login.games
        return self._first

    def way(self, device_state: DeviceAuthState | None, login: ExplicitLoginData) -> Way:
        """Returns the game to which a sign-in leads. `device_state` is what the device knows of its accounts, and
        `login` is the player's choice."""
        current = self._current(device_state)
        if login.ClusterId not in (None, *(cluster.Id for cluster, _ in self.clusters())):
            raise Refusal(INVALID_CLUSTER_ID, "There is no such game server")
        if mail := login.GlobalCredentials:
            return self._way_by_mail(mail, login.ClusterId, current)
        games = self.games_of(current if login.ClusterId is None else login.ClusterId)
        if facebook := login.FacebookCredentials:
            found = games.find(lambda state: state.Facebook and state.Facebook.UserId == facebook.UserId)
            if found is None:
                games.refuse_if_unreadable()
            return Way(games, found or games.key)
        user = user_of(device_state, games)
        if login.NewGuest:
            # If a device has lost its accounts, it continues the guest's game. Otherwise nobody could return to that
            # game.
            is_free = not games.is_played or not (user or games.is_bound or games.is_left)
            return Way(games, games.key if is_free else None)
        key = user and user.Credentials and user.Credentials.AuthKey
        if key:
            if games.has(key):
                return Way(games, key)
            games.refuse_if_unreadable(key)
        elif email := user and user.GlobalCredentials and user.GlobalCredentials.Email:
            if any(is_same(mail.Email, email) for _, mail in games.mails()):
                return Way(games, None, email)
            games.refuse_if_unreadable()
        return Way(games, None if games.is_left else games.key)

    def _current(self, device_state: DeviceAuthState | None) -> int | None:
        """Returns the world in which the device was last. Older versions may have been in the second world with another
        saved game. If this saved game has begun only in the first world, that one counts."""
        current = device_state.CurrentClusterId if device_state else None
        is_elsewhere = (self._frontier is not None and current == self._frontier.id and not self._frontier.is_begun
                        and self._first.is_played)
        return self._first.cluster_id if is_elsewhere else current

    def _way_by_mail(self, wanted: GlobalAuthCredentials, cluster_id: int | None, current: int | None) -> Way:
        """Returns the game with this e-mail address and password. The player's present world comes first."""
        there = [account for account in self._accounts(current)
                 if is_same(account.mail.Email, wanted.Email) and cluster_id in (None, account.games.cluster_id)]
        if known := self._with_password(there, wanted):
            return Way(known[0].games, known[0].key)
        if not there:
            if self._frontier is not None and self._frontier.is_begun:
                # Raises Unreadable if the second world can't be read, because the player may have the account there.
                self._frontier.open()
            self._refuse_if_unreadable(cluster_id)
        raise Refusal(GLOBAL_USER_VALIDATION_FAILED, "Wrong e-mail address or password")

    def _with_password(self, accounts: list[Account], wanted: GlobalAuthCredentials) -> list[Account]:
        """Returns the accounts with this password. A player who has forgotten it gets all accounts, and the given
        password becomes the new one."""
        known = [account for account in accounts if account.mail.Password == wanted.Password]
        if not known and self.has_forgotten:
            known = accounts
            for games, key, mail in known:
                games.change_mail(key, GlobalAuthCredentials(Email=mail.Email, Password=wanted.Password))
        if known:
            self.has_forgotten = False
        return known

    def bind(self, games: Games, mail: GlobalAuthCredentials, is_new: bool) -> None:
        """Binds the present game to an e-mail address, which may already have a game in the other world."""
        same = [account for account in self._accounts() if is_same(account.mail.Email, mail.Email)]
        if not same:
            self._refuse_if_unreadable()
        is_known = (any(account.mail.Password == mail.Password for account in same)
                    or not is_new and bool(self._with_password(same, mail)))
        if any(account.games is games and account.key == games.key for account in same) and is_known:
            return  # The client repeats the request because it didn't get the answer.
        if is_new and same:
            raise Refusal(EMAIL_IN_USE, "There is an account with that address")
        if not is_new and not is_known:
            raise Refusal(GLOBAL_USER_VALIDATION_FAILED, "Wrong e-mail address or password")
        if any(account.games is games for account in same):
            raise Refusal(GLOBAL_ID_IS_BOUND, "That account has another game in this world")
        games.change_mail(games.key, mail)

    def _refuse_if_unreadable(self, cluster_id: int | None = None) -> None:
        """Refuses the request if a waiting game can't be read, because the wanted address may belong to it. Without a
        world, this checks all worlds."""
        for games in self._readable():
            if cluster_id in (None, games.cluster_id):
                games.refuse_if_unreadable()

    def has_mails(self) -> bool:
        return next(self._accounts(), None) is not None

    def _accounts(self, current: int | None = None) -> Iterator[Account]:
        """Yields the games with an e-mail address that can be read now. Those in the world `current` come first."""
        for games in sorted(self._readable(), key=lambda games: games.cluster_id != current):
            yield from (Account(games, key, mail) for key, mail in games.mails())

    def _readable(self) -> list[Games]:
        """Returns the games of all worlds in which somebody has played."""
        worlds = [self._first]
        if self._frontier is not None and self._frontier.is_begun:
            try:
                worlds.append(self._frontier.open().login.games)
            except Unreadable:
                print_exc()
        return worlds


def user_of(device_state: DeviceAuthState | None, games: Games) -> DeviceUser | None:
    """Returns the player whom the device knows in the world of `games`, or None."""
    block = device_state.ClusterIdToBlock.get(games.cluster_id) if device_state else None
    return (block.NonGuest or block.Guest) if block else None


def is_same(email: str | None, other: str | None) -> bool:
    return (email or "").lower() == (other or "").lower()
