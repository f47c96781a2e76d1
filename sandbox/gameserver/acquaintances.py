"""Whom the player has met: friends, enemies, and what was last between him and each of them."""

from __future__ import annotations

import json

from .game import Game
from .records.enums import MarchOrderId
from .records.player import KnownUser, UserContactData, UserContactInteractionData

ATTACKED_BY, ATTACKED, SENT_TROOPS, GOT_TROOPS, SENT_RESOURCES, GOT_RESOURCES = 1, 2, 5, 6, 7, 8
NO_DATE = -62_135_596_800_000  # The earliest date there is; it stands for none.


def sent(game: Game, user_id: int, order: int | None) -> None:
    """An army, or without an order a caravan."""
    if order is None or order == MarchOrderId.Reinforcement:
        add_mate(game, user_id)
        remember(game, user_id, SENT_RESOURCES if order is None else SENT_TROOPS, None)
    else:
        add_enemy(game, user_id)


def forget(game: Game, user_id: int) -> None:
    known = game.data.KnownUsersData
    if user_id in known.MateUserIds:
        known.MateUserIds.remove(user_id)
    enemy = known.EnemyUserData.find(UserId=user_id)
    if enemy is not None:
        known.EnemyUserData.remove(enemy)


def add_mate(game: Game, user_id: int) -> None:
    forget(game, user_id)
    known, limits = game.data.KnownUsersData, game.configuration.data.KnownUsersData
    known.MateUserIds = [user_id, *known.MateUserIds][:limits.MatesLimit]


def add_enemy(game: Game, user_id: int) -> None:
    forget(game, user_id)
    known, limits = game.data.KnownUsersData, game.configuration.data.KnownUsersData
    enemy = KnownUser(UserId=user_id, EditTime=game.clock.now())
    known.EnemyUserData = [enemy, *known.EnemyUserData][:limits.EnemiesLimit]
    others = [other for other in known.ClanEnemyUserIds if other != user_id]
    known.ClanEnemyUserIds = [user_id, *others][:limits.ClanEnemiesLimit]


def remember(game: Game, user_id: int, kind: int, is_won: bool | None) -> None:
    """The last thing between the two; it takes the place of the one that is longest ago."""
    data, now = game.data.KnownUsersData.ContactData, game.data.NormalizationTime
    if data is None:
        return
    contact, won = data.Contacts.find(UserId=user_id), None if is_won is None else int(is_won)
    if contact is not None:
        contact.InteractionTypeId = kind
        if won is not None:
            history, place = contact.UserWon.raw, contact.NextEditingHistoryIndex
            contact.InteractionDate = now
            history[place], contact.NextEditingHistoryIndex = won, (place + 1) % len(history)
        return
    table = table_of(game, data, kind)
    ids, dates = table.UserId.raw, table.InteractionDate.raw
    if user_id not in ids:
        for other in data.UserInteractions.values():
            if user_id in other.UserId:
                place = other.UserId.raw.index(user_id)
                other.UserId.raw[place], other.InteractionDate.raw[place], other.UserWon.raw[place] = 0, NO_DATE, None
    place = ids.index(user_id) if user_id in ids else dates.index(min(dates))
    ids[place], dates[place], table.UserWon.raw[place] = user_id, now, won


def table_of(game: Game, data: UserContactData, kind: int) -> UserContactInteractionData:
    if kind not in data.UserInteractions:
        size = json.loads(game.setting("user_contact_settings:") or "{}").get("il", 1)
        data.UserInteractions[kind] = UserContactInteractionData(
            UserId=[0] * size, InteractionDate=[NO_DATE] * size, UserWon=[None] * size)
    return data.UserInteractions.get(kind)
