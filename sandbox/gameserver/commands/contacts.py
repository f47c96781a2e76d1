"""The player's contacts and clan, and the players nearby."""

from __future__ import annotations

from math import hypot
from typing import Any

from ..errors import INVITATION_NOT_FOUND, OBJECT_NOT_FOUND, UNKNOWN, Refusal
from ..game import Game
from ..notes import user_note
from ..players.acquaintances import BATTLES, NO_DATE, table_of
from ..records.enums import ObjectTypeId
from ..records.envelope import ContactInput, RadarUsersInput
from ..records.player import ClanMember, UserContactData, UserContactItem
from ..records.social import GetRadarUsersOutput, LocationNote, MapNotes, UserNote
from .registry import action, user_query

NORMAL, INVITED = 0, 1


def find_contact(game: Game, user_id: int) -> UserContactItem:
    contact = game.data.KnownUsersData.ContactData.Contacts.find(UserId=user_id)
    if contact is None:
        raise Refusal(UNKNOWN, "There is no such contact")
    return contact


@action("UserContactManager.AddOrMoveContact", ContactInput)
def add_or_move_contact(game: Game, sent: ContactInput) -> None:
    """Adds another player to the player's contacts, or moves an existing contact to another group. The new contact
    starts with the last interaction with this player, such as an attack. Until now, the tables for players who aren't
    contacts contained it."""
    data = game.data.KnownUsersData.ContactData
    contact = data.Contacts.find(UserId=sent.UserId)
    if contact is not None:
        contact.GroupId = sent.GroupId
        return
    kind, date, won = take_interaction(data, sent.UserId)
    # `UserWon` and the two lists of losses contain the results of the last battles with this player. Each list is a
    # ring of `size` entries: when it is full, the next battle overwrites the oldest one. Entry 0 is the interaction
    # from before, or None if it was no battle. So the next battle gets index 1.
    size = game.world["ContactHistorySize"]
    data.Contacts.append(UserContactItem(
        UserId=sent.UserId, GroupId=sent.GroupId, InteractionTypeId=kind, InteractionDate=date,
        NextEditingHistoryIndex=1, UserWon=[won] + [None] * (size - 1), UserLosses=[0] * size,
        OpponentUserLosses=[0] * size))


def take_interaction(data: UserContactData, user_id: int) -> tuple[int, int, Any]:
    """Removes the last interaction with a player from the tables for players who aren't contacts. Returns its type, its
    date and whether the player won, or (0, NO_DATE, None) if there was none."""
    # Each type of interaction has a table of three lists. Entries with the same index belong to the same player.
    for kind, table in data.UserInteractions.items():
        ids, dates, won = table.UserId.raw, table.InteractionDate.raw, table.UserWon.raw
        if user_id in ids:
            row = ids.index(user_id)
            interaction = kind, dates[row], won[row]
            ids[row], dates[row], won[row] = 0, NO_DATE, None
            return interaction
    return 0, NO_DATE, None


@action("UserContactManager.RemoveContact", ContactInput)
def remove_contact(game: Game, sent: ContactInput) -> None:
    """Removes a contact. The last interaction with this player moves to the table for players who aren't contacts. This
    table has a fixed size, so the interaction replaces the oldest entry."""
    data = game.data.KnownUsersData.ContactData
    contact = find_contact(game, sent.UserId)
    data.Contacts.remove(contact)
    if contact.InteractionTypeId:
        table = table_of(game, data, contact.InteractionTypeId)
        dates = table.InteractionDate.raw
        oldest = dates.index(min(dates))
        table.UserId.raw[oldest] = contact.UserId
        dates[oldest] = contact.InteractionDate
        latest_battle = contact.NextEditingHistoryIndex - 1  # -1 is the last entry, because the list is a ring.
        is_battle = contact.InteractionTypeId in BATTLES
        table.UserWon.raw[oldest] = contact.UserWon.raw[latest_battle] if is_battle else None


@action("UserContactManager.UpdateContact", ContactInput)
def change_comment(game: Game, sent: ContactInput) -> None:
    find_contact(game, sent.UserId).Comment = sent.Comment


@user_query("GetRadarUsers", RadarUsersInput)
def radar_users(game: Game, sent: RadarUsersInput) -> GetRadarUsersOutput:
    """Returns a page of the players whose levels are in the wanted range, sorted by their distance from the player's
    base or by level."""
    home = game.data.MapPos
    found = [other_player for other_player in game.players
             if sent.MinLevel <= other_player.Level <= sent.MaxLevel and other_player.MapPos
             and other_player.Id != game.user.Id]

    def squared_distance(other_player: UserNote) -> int:
        return (other_player.MapPos.X - home.X) ** 2 + (other_player.MapPos.Y - home.Y) ** 2

    is_by_level = bool(sent.OrderTypeId)
    found.sort(key=lambda each: each.Level if is_by_level else squared_distance(each), reverse=bool(sent.Desc))
    start = max(sent.StartIndex - 1, 0)  # The client counts the players from 1.
    # `LastIndex` is the index of the last player in the whole list `found`, counted from 0. It is the same for each
    # page. The client asks for further pages until it has this player.
    return GetRadarUsersOutput(UserNotes=found[start:start + sent.Count], LastIndex=len(found) - 1)


@user_query("GetRadarLocations")
def radar_locations(game: Game) -> MapNotes:
    """Returns the mines, towers and cities within the range of the player's radar, and those that the player or the
    alliance holds. Also returns the players who hold them."""
    radar = game.data.Sector.SectorScene.SceneObjects.find(TypeId=ObjectTypeId.BuildingIdIndustrialRadar)
    level = radar and game.configuration.building_level(radar)
    home, own_alliance_id = game.data.MapPos, game.data.AllianceData.AllianceId
    radar_range = level.MineRadarRadius if level else -1  # Nothing is within a range of -1.

    def is_found(location: LocationNote) -> bool:
        is_in_range = hypot(location.MapPos.X - home.X, location.MapPos.Y - home.Y) <= radar_range
        is_of_alliance = own_alliance_id is not None and location.OccupantAllianceId == own_alliance_id
        return is_in_range or is_of_alliance or location.OccupantUserId == game.user.Id

    found = [location for location in game.locations if is_found(location)]
    holder_ids = {location.OccupantUserId for location in found}
    holders = [other_player for other_player in game.players if other_player.Id in holder_ids]
    return MapNotes(UserNotes=holders, LocationNotes=found)


def add_clan_member(game: Game, user_id: int, state: int) -> None:
    members = game.data.ClanData.Members
    if members.find(UserId=user_id) is None:
        members.append(ClanMember(UserId=user_id, State=state, ReceiveBattleReports=False))


@action("Clan.Invite", int)
def invite_to_clan(game: Game, user_id: int) -> None:
    """Invites another player to the clan, which is the list of the player's personal allies. The allies can belong to
    other alliances. If the player already has an invitation from the other player, the two become allies at once."""
    if user_note(game, user_id) is None:
        raise Refusal(OBJECT_NOT_FOUND, "Invited user not found.")
    invitation_from_them = game.data.ClanData.Invitations.find(InviterUserId=user_id)
    if invitation_from_them is None:
        add_clan_member(game, user_id, INVITED)
        return
    game.data.ClanData.Invitations.remove(invitation_from_them)
    add_clan_member(game, user_id, NORMAL)
    count_allies(game)


@action("Clan.Accept", int)
def accept_clan_invitation(game: Game, user_id: int) -> None:
    invitation = game.data.ClanData.Invitations.find(InviterUserId=user_id)
    if invitation is None:
        raise Refusal(INVITATION_NOT_FOUND, "Invitation not found.")
    game.data.ClanData.Invitations.remove(invitation)
    add_clan_member(game, user_id, NORMAL)
    count_allies(game)


@action("Clan.Cancel", int)
def remove_from_clan(game: Game, user_id: int) -> None:
    """Removes another player from the clan. If that player has invited the player, declines the invitation."""
    member = game.data.ClanData.Members.find(UserId=user_id)
    if member is not None:
        game.data.ClanData.Members.remove(member)
    invitation = game.data.ClanData.Invitations.find(InviterUserId=user_id)
    if invitation is not None:
        game.data.ClanData.Invitations.remove(invitation)


def count_allies(game: Game) -> None:
    game.data.StatsData.ClanMembers = sum(
        member.State == NORMAL for member in game.data.ClanData.Members)
