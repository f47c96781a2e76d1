"""The other players that the player has met: friends, enemies, and the last interactions with them."""

from __future__ import annotations

from ..army.armies import counts_of
from ..game import Game
from ..records.battles import BattleResult
from ..records.enums import MarchOrderId
from ..records.player import KnownUser, UserContactData, UserContactInteractionData, UserContactItem
from ..records.settings import UserContactSettings

ATTACKED_BY, ATTACKED, SCOUTED_BY, SCOUTED, SENT_TROOPS, GOT_TROOPS, SENT_RESOURCES, GOT_RESOURCES = range(1, 9)
BATTLES = ATTACKED_BY, ATTACKED, SCOUTED_BY, SCOUTED
NO_DATE = -62_135_596_800_000  # the earliest possible date, in place of no date


def record_sending(game: Game, user_id: int, order: int | None) -> None:
    """Records that the player has sent an army to another player, or a caravan if there is no order."""
    if order is None or order == MarchOrderId.Reinforcement:
        add_mate(game, user_id)
        record_interaction(game, user_id, SENT_RESOURCES if order is None else SENT_TROOPS)
    else:
        add_enemy(game, user_id)


def forget_acquaintance(game: Game, user_id: int) -> None:
    known_users = game.data.KnownUsersData
    if user_id in known_users.MateUserIds:
        known_users.MateUserIds.remove(user_id)
    enemy = known_users.EnemyUserData.find(UserId=user_id)
    if enemy is not None:
        known_users.EnemyUserData.remove(enemy)


def add_mate(game: Game, user_id: int) -> None:
    forget_acquaintance(game, user_id)
    known_users = game.data.KnownUsersData
    limits = game.configuration.data.KnownUsersData
    known_users.MateUserIds = [user_id, *known_users.MateUserIds][:limits.MatesLimit]


def add_enemy(game: Game, user_id: int) -> None:
    """Puts a player at the top of two lists: the enemies of the player, and the enemies of the clan. If a list is full,
    its last entry is removed."""
    known_users, now = game.data.KnownUsersData, game.clock.now()
    former_entry = known_users.EnemyUserData.find(UserId=user_id)
    if former_entry is None:
        game.state.EnemySince[str(user_id)] = now
    else:  # Games that older servers saved don't have the time yet.
        game.state.EnemySince.setdefault(str(user_id), former_entry.EditTime)
    forget_acquaintance(game, user_id)
    limits = game.configuration.data.KnownUsersData
    enemy = KnownUser(UserId=user_id, EditTime=now)
    known_users.EnemyUserData = [enemy, *known_users.EnemyUserData][:limits.EnemiesLimit]
    others = [other for other in known_users.ClanEnemyUserIds if other != user_id]
    known_users.ClanEnemyUserIds = [user_id, *others][:limits.ClanEnemiesLimit]


def remove_from_tables(data: UserContactData, user_id: int) -> None:
    """Empties the row of a player in the tables of interactions. The tables keep their size."""
    for table in data.UserInteractions.values():
        if user_id in table.UserId:
            row = table.UserId.raw.index(user_id)
            table.UserId.raw[row], table.InteractionDate.raw[row], table.UserWon.raw[row] = 0, NO_DATE, None


def record_interaction(game: Game, user_id: int, kind: int, report: BattleResult | None = None) -> None:
    """Records the latest interaction with another player. `kind` says what has happened, such as ATTACKED or
    SENT_TROOPS. If it was a battle, `report` is its report. For players whom the player has saved as contacts, the
    interaction is recorded in the contact. For all others, there is a table for each kind of interaction. The number of
    its rows is fixed, so a new entry replaces the oldest one."""
    data = game.data.KnownUsersData.ContactData
    now = game.now
    if data is None:
        return
    player_attacked = report is not None and report.AttackerUserId == game.user.Id
    won = None if report is None else int(report.AttackerWon == player_attacked)
    contact = data.Contacts.find(UserId=user_id)
    if contact is not None:
        return record_for_contact(game, contact, kind, report, won)
    table = table_of(game, data, kind)
    ids, dates = table.UserId.raw, table.InteractionDate.raw
    if user_id not in ids:
        remove_from_tables(data, user_id)  # Only the latest interaction with each player is kept.
    row = ids.index(user_id) if user_id in ids else dates.index(min(dates))
    ids[row] = user_id
    dates[row] = now
    table.UserWon.raw[row] = won


def record_for_contact(game: Game, contact: UserContactItem, kind: int, report: BattleResult | None,
                       won: int | None) -> None:
    """Records an interaction with one of the player's contacts. After an attack or scouting by the player, this also
    records the resources that the player has found, or none if the player has lost."""
    contact.InteractionTypeId = kind
    contact.InteractionDate = game.now
    if kind in (SENT_TROOPS, SENT_RESOURCES):
        game.refresh_client()  # The client doesn't change the date itself, so it has to load it.
    if report is not None:
        record_battle(contact, report, won)
    if kind in (ATTACKED, SCOUTED):
        found = report.RobberyResult if kind == ATTACKED else report.IntelligenceResult
        contact.Resources = found.Resources if found is not None and won else None
        contact.ResourcesInteractionTypeId = kind
        contact.ResourcesTimeAddition = game.now


def record_battle(contact: UserContactItem, report: BattleResult, won: int) -> None:
    place = contact.NextEditingHistoryIndex
    contact.UserWon.raw[place] = won
    contact.UserLosses.raw[place] = sum(counts_of(report.TroopsLosses).values())
    contact.OpponentUserLosses.raw[place] = sum(counts_of(report.OpponentTroopsLosses).values())
    contact.NextEditingHistoryIndex = (place + 1) % len(contact.UserWon.raw)


def has_fought(game: Game, user_id: int) -> bool:
    """Returns true if the player and another player have attacked or scouted each other. For contacts, only the last
    interaction counts."""
    data = game.data.KnownUsersData.ContactData
    contact = data.Contacts.find(UserId=user_id)
    if contact is not None:
        return contact.InteractionTypeId in BATTLES
    return any(kind in BATTLES and user_id in table.UserId for kind, table in data.UserInteractions.items())


def table_of(game: Game, data: UserContactData, kind: int) -> UserContactInteractionData:
    if kind not in data.UserInteractions:
        size = game.settings("user_contact_settings:", UserContactSettings).InteractionsCellsLimit or 1
        data.UserInteractions[kind] = UserContactInteractionData(
            UserId=[0] * size, InteractionDate=[NO_DATE] * size, UserWon=[None] * size)
    return data.UserInteractions.get(kind)
