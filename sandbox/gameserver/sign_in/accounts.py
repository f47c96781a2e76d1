"""The accounts on this server in both worlds. It decides which game a sign-in leads to."""

from __future__ import annotations

from traceback import print_exc
from typing import Iterator, NamedTuple

from ..errors import (
    EMAIL_IN_USE, FILES_UNAVAILABLE, GLOBAL_ID_IS_BOUND, GLOBAL_USER_VALIDATION_FAILED, INVALID_CLUSTER_ID, Refusal)
from ..records.login import DeviceAuthState, DeviceUser, ExplicitLoginData, GameCluster, GlobalAuthCredentials
from ..saving import Unreadable, print_word
from .second_world import SecondWorld, description_and_hash
from .games import Games
from .passwords import is_password_of


class SignInResult(NamedTuple):
    """The game that the player gets by signing in. Without a key, a new game begins. With an e-mail address, the player
    has to enter the password first."""

    games: Games
    key: str | None
    email: str | None = None


class Account(NamedTuple):
    """A game that belongs to an e-mail address."""

    games: Games
    key: str
    mail: GlobalAuthCredentials


class Accounts:
    def __init__(self, games: Games, second_world: SecondWorld | None) -> None:
        self._first = games
        self._second_world = second_world
        # True after the player has asked for a new password. The next sign-in then accepts any password. This is safe,
        # because the server has only one player and runs on that player's machine.
        self.has_forgotten_password = False

    def clusters(self) -> list[tuple[GameCluster, str]]:
        """Returns the descriptions of all worlds, even if a game can't be read."""
        game = self._first.current
        found = [description_and_hash(game.world, game.address)]
        if self._second_world:
            found.append(self._second_world.cluster())
        return found

    def games_of(self, cluster_id: int | None) -> Games:
        """Returns the games of a world. The default is the first world."""
        if self._second_world is not None and cluster_id == self._second_world.id:
            return self._second_world.open().games
        return self._first

    def choose_game(self, device_state: DeviceAuthState | None, login: ExplicitLoginData) -> SignInResult:
        """Returns the game that the player gets by signing in. `login` is what the player has chosen or entered: a
        world, an e-mail address, a Facebook account or a new game. If it is empty, the player gets the game of the
        account that the device knows. `device_state` contains the accounts that the device knows.

        If a Facebook account has no game yet, the player continues the current game."""
        current = self._current_world_id(device_state)
        if login.ClusterId not in (None, *(cluster.Id for cluster, _ in self.clusters())):
            raise Refusal(INVALID_CLUSTER_ID, "There is no such game server")
        if mail := login.GlobalCredentials:
            return self._game_by_mail(mail, login.ClusterId, current)
        games = self.games_of(current if login.ClusterId is None else login.ClusterId)
        if facebook := login.FacebookCredentials:
            facebook_key = games.find(lambda state: state.Facebook and state.Facebook.UserId == facebook.UserId)
            if facebook_key is None:
                games.refuse_if_unreadable()
            return SignInResult(games, facebook_key or games.key)
        user = user_of(device_state, games)
        if login.NewGuest:
            # A new guest gets a new game, with two exceptions. If nobody has played the current game yet, the guest
            # gets this game.
            is_untouched = not games.is_played
            # The second exception: the current game belongs to a guest who hasn't logged out, but the device knows no
            # account. So the device has lost the key to this game. The new guest gets the game, because nobody else
            # could open it any more.
            has_lost_key = not user and not games.is_linked and not games.is_left
            return SignInResult(games, games.key if is_untouched or has_lost_key else None)
        return self._game_of_device(games, device_state)

    def _game_of_device(self, games: Games, device_state: DeviceAuthState | None) -> SignInResult:
        """Returns the game of the account that the device knows in this world. If it knows only the e-mail address, the
        player has to enter the password. Without an account, the player continues the current game. A new game starts
        if the current one belongs to somebody else, if its guest has logged out, or if the game of the account is
        damaged."""
        user, key = user_of(device_state, games), key_of(device_state, games)
        email = user and user.GlobalCredentials and user.GlobalCredentials.Email
        if key:
            if games.has(key):
                return SignInResult(games, key)
            games.refuse_if_unreadable(key)
        elif email:
            if any(is_same(mail.Email, email) for _, mail in games.mails()):
                return SignInResult(games, None, email)
            games.refuse_if_unreadable()
        if (key or email) and games.has_damaged(key or None):
            print_word("lost")
            return SignInResult(games, None)
        is_of_others = games.is_linked and not self._knows_owner(device_state, games)
        return SignInResult(games, None if games.is_left or is_of_others else games.key)

    def _knows_owner(self, device_state: DeviceAuthState | None, games: Games) -> bool:
        """Returns true if the device has the key of a game, in any world, with the e-mail address of the current game
        of `games`."""
        mail = games.current.state.Mail
        return mail is not None and any(
            is_same(account.mail.Email, mail.Email) and account.key == key_of(device_state, account.games)
            for account in self._accounts())

    def _current_world_id(self, device_state: DeviceAuthState | None) -> int | None:
        """Returns the id of the world in which the device was last, or None. Older versions of the server could leave a
        device in the second world although the player has only played in the first one. Then this returns the first
        world."""
        current = device_state.CurrentClusterId if device_state else None
        second = self._second_world
        is_elsewhere = (second is not None and current == second.id and not second.is_begun
                        and self._first.is_played)
        return self._first.cluster_id if is_elsewhere else current

    def _game_by_mail(self, wanted: GlobalAuthCredentials, cluster_id: int | None,
                      current: int | None) -> SignInResult:
        """Returns the game with this e-mail address and password. Searches the world `current` first. Refuses the
        sign-in if the address or the password is wrong. If some games are damaged or can't be read now, the error says
        so instead, because the address may belong to one of them."""
        same_address = [account for account in self._accounts(current)
                        if is_same(account.mail.Email, wanted.Email) and cluster_id in (None, account.games.cluster_id)]
        if matching := self._with_password(same_address, wanted):
            return SignInResult(matching[0].games, matching[0].key)
        if not same_address:
            if self._second_world is not None and self._second_world.is_begun:
                # The account may be in the second world. If the game of that world can't be read now, this raises
                # Unreadable. Without this check, the player would be told that the address or the password is wrong.
                self._second_world.open()
            self._refuse_if_unreadable(cluster_id, or_damaged=True)
        raise Refusal(GLOBAL_USER_VALIDATION_FAILED, "Wrong e-mail address or password")

    def _with_password(self, accounts: list[Account], wanted: GlobalAuthCredentials) -> list[Account]:
        """Returns the accounts with this password. If the player has forgotten the password, returns all `accounts`,
        and the given password becomes their new one."""
        matching = [account for account in accounts if is_password_of(account.mail, wanted)]
        if not matching and self.has_forgotten_password:
            matching = accounts
            for games, key, mail in matching:
                games.change_mail(key, GlobalAuthCredentials(Email=mail.Email, Password=wanted.Password))
        if matching:
            self.has_forgotten_password = False
        return matching

    def link(self, games: Games, mail: GlobalAuthCredentials, is_new: bool) -> None:
        """Links the current game with an e-mail address. The player can then use this address to return to the game.
        With `is_new`, the address mustn't have an account yet. Without `is_new`, the player already has a game with
        this address in the other world, and adds the current game to the same account. Then the password must be
        right."""
        same_address = [account for account in self._accounts() if is_same(account.mail.Email, mail.Email)]
        if not same_address:
            self._refuse_if_unreadable(or_damaged=not is_new)
        # If the player has forgotten the password, _with_password() accepts any password and stores it in the player's
        # accounts. This is right if the player adds a game to an existing account. It would be wrong for a new account,
        # because it would change the passwords of other accounts. So don't call _with_password() if `is_new`.
        is_password_right = any(is_password_of(account.mail, mail) for account in same_address)
        if not is_new and not is_password_right:
            is_password_right = bool(self._with_password(same_address, mail))
        is_linked_already = any(account.games is games and account.key == games.key for account in same_address)
        if is_linked_already and is_password_right:
            return  # The client repeats the request because it got no answer.
        if is_new and same_address:
            raise Refusal(EMAIL_IN_USE, "There is an account with that address")
        if not is_new and not is_password_right:
            raise Refusal(GLOBAL_USER_VALIDATION_FAILED, "Wrong e-mail address or password")
        has_other_game_here = any(account.games is games for account in same_address)
        if has_other_game_here:
            raise Refusal(GLOBAL_ID_IS_BOUND, "That account has another game in this world")
        games.change_mail(games.key, mail)

    def _refuse_if_unreadable(self, cluster_id: int | None = None, or_damaged: bool = False) -> None:
        """Refuses the request if a waiting game can't be read now, because the wanted address may belong to it. With
        `or_damaged`, also refuses the request if a waiting game was damaged. Checks the games of all worlds, or only
        those of one."""
        for games in self._readable_games():
            if cluster_id in (None, games.cluster_id):
                games.refuse_if_unreadable()
                if or_damaged and games.has_damaged(None):
                    raise Refusal(FILES_UNAVAILABLE, "A waiting game is damaged")

    def has_mails(self) -> bool:
        return next(self._accounts(), None) is not None

    def _accounts(self, current: int | None = None) -> Iterator[Account]:
        """Yields the games with an e-mail address that can be read now. Those in the world `current` come first."""
        for games in sorted(self._readable_games(), key=lambda games: games.cluster_id != current):
            yield from (Account(games, key, mail) for key, mail in games.mails())

    def _readable_games(self) -> list[Games]:
        """Returns the games of all worlds in which somebody has played. Leaves out the second world if its game can't
        be read."""
        worlds = [self._first]
        if self._second_world is not None and self._second_world.is_begun:
            try:
                worlds.append(self._second_world.open().games)
            except Unreadable:
                print_exc()
        return worlds


def user_of(device_state: DeviceAuthState | None, games: Games) -> DeviceUser | None:
    """Returns the account that the device knows in the world of `games`. Returns None if it knows no account there."""
    block = device_state.ClusterIdToBlock.get(games.cluster_id) if device_state else None
    return (block.NonGuest or block.Guest) if block else None


def key_of(device_state: DeviceAuthState | None, games: Games) -> str | None:
    """Returns the key that the device has in the world of `games`, or None."""
    user = user_of(device_state, games)
    return user.Credentials.AuthKey if user and user.Credentials else None


def is_same(email: str | None, other: str | None) -> bool:
    return (email or "").lower() == (other or "").lower()
