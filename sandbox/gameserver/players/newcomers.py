"""New players who join the game near the player's base. They may join the player's alliance."""

from __future__ import annotations

from random import Random

from ..army.marches import base_position, unit_settings
from ..game import Game
from ..map.pattern import free_place
from ..records.common import NO_SKIN, MapPos
from ..records.enums import MapStateId
from ..records.social import UserNote
from ..times import DAY_MS, SECOND_MS

FIRST_ID = 5001  # the id of the first new player
HIGHEST_LEVEL = 20  # the highest level at which new players join
AVATARS = 12  # the number of pictures for players


def is_protected(game: Game, note: UserNote, departure: int) -> bool:
    """Returns true if the player may not attack another player because that player is a beginner. Beginners may attack
    each other. A beginner who was already an enemy of the player isn't protected."""
    data = game.data
    is_enemy = data.KnownUsersData.EnemyUserData.find(UserId=note.Id) is not None
    enemy_since = game.state.EnemySince.get(str(note.Id)) if is_enemy else None
    # The player's first march against the other player has also recorded the other player as an enemy, at the time of
    # its departure. So only a record that is more than a second older than the departure counts.
    was_enemy = enemy_since is not None and enemy_since < departure - SECOND_MS
    return (unit_settings(game).NoviceProtectionEnabled and not was_enemy
            and is_novice(game, note.Level, note.RegistrationTime)
            and not is_novice(game, data.Account.Level, data.CommonData.RegistrationTime))


def is_novice(game: Game, level: int, registered: int) -> bool:
    rules = game.configuration.data
    return level <= rules.NoviceUserLevel and game.now - registered <= rules.NoviceUserDays * DAY_MS


def has_begun_here(game: Game) -> bool:
    """Returns true if the player began this game at the first level."""
    return game.state.Glory["startLevel"] == 1


def settle_newcomer(game: Game, random: Random, time: int) -> bool:
    """Lets a new player join the game. There is at most one a day. If the player's alliance accepts only members of a
    certain level, the new player has this level, up to HIGHEST_LEVEL."""
    there = [note for note in game.players if note.Id >= FIRST_ID]
    required_level = game.alliance.AllianceData.MembershipData.RequiredMemberLevel or 0
    level = max(random.randint(5, 10), min(required_level, HIGHEST_LEVEL))
    return (all(time - note.RegistrationTime >= DAY_MS for note in there)
            and add_newcomer(game, "Newcomers", level, random.randint(1, AVATARS), time) is not None)


def add_newcomer(game: Game, list_name: str, level: int, avatar: int, time: int) -> UserNote | None:
    """Adds another player to the game, and returns the note of this new player. `list_name` is the member of the world
    file that lists the possible players, such as "Friends". Returns None if all of them are in the game."""
    taken_names = {note.FullName for note in game.players}
    new_players = [(name, country) for name, country in game.world[list_name] if name not in taken_names]
    if not new_players:
        return None
    name, country = new_players[0]
    user_id = max(FIRST_ID, *(note.Id + 1 for note in game.players))
    x, y = free_place(game, base_position(game), for_player=True)
    note = UserNote(
        Id=user_id, SegmentId=0, Revision=1, SocialId=f"um{user_id}", FullName=name, SectorName=name,
        CountryCode=country, RegistrationTime=time, Level=level, SectorAvatar=str(avatar),
        MapPos=MapPos(X=x, Y=y), MapStateId=MapStateId.Active, SectorSkinId=NO_SKIN)
    game.state.UserNotes.append(note.data)
    return note
