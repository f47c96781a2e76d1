"""Players who begin near an alliance that takes new members and finds nobody else."""

from __future__ import annotations

from random import Random

from .game import Game
from .map_pattern import free_place
from .marches import home
from .records.common import MapPos
from .records.enums import MapStateId
from .records.social import UserNote
from .times import DAY_MS

FIRST_ID = 5001
AVATARS = 12


def settle(game: Game, random: Random, time: int) -> bool:
    """One a day, as long as there are names."""
    names, there = game.world["Newcomers"], [note for note in game.players if note.Id >= FIRST_ID]
    if len(there) >= len(names) or any(time - note.RegistrationTime < DAY_MS for note in there):
        return False
    user_id, (name, country) = FIRST_ID + len(there), names[len(there)]
    x, y = free_place(game, home(game), raid=False)
    note = UserNote(
        Id=user_id, SegmentId=0, Revision=1, SocialId=f"um{user_id}", FullName=name, SectorName=name, CountryCode=country,
        RegistrationTime=time, Level=random.randint(5, 10), SectorAvatar=str(random.randint(1, AVATARS)),
        MapPos=MapPos(X=x, Y=y), MapStateId=MapStateId.Active, SectorSkinId=-1)
    game.state["userNotes"].append(note.data)
    return True
