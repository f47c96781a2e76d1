"""The notes of players, alliances and locations, which everybody can see."""

from __future__ import annotations

from typing import Any

from ..game import Game
from ..map.external_buildings import all_buildings
from ..quests.tournaments import scores_of_player
from ..records.battles import LightEffectItem
from ..records.common import NO_SKIN
from ..records.envelope import GetNotesInput, LocationNotesInput, UserNotesInput
from ..records.social import ExternalBuildingInfo, ExternalSlotNote, UserNote
from .registry import public_query, query

# The headquarters send messages to players, so the client asks for their public data as if they were a player. It shows
# a special avatar for the photo "[vozivud]".
HEADQUARTERS = UserNote(Id=0, PhotoUrl="[vozivud]", SectorName="Headquarters").data


def chosen(notes: list[dict], ids: list[int]) -> list[dict]:
    wanted = set(ids)
    return [note for note in notes if note["i"] in wanted]


def own_note(game: Game) -> UserNote:
    """Returns the player's public data, which other players and the map show. The skin of the base is left out, because
    the client takes it from the player's state."""
    data = game.data
    vip = data.VipData
    character = data.CharacterData
    support = data.VipSupportData
    return UserNote(
        Id=game.user.Id, SocialId=game.user.SocialData.SocialId, Revision=data.Revision, Level=data.Account.Level,
        RegistrationTime=data.CommonData.RegistrationTime, SectorName=data.Sector.Name, SectorAvatar=data.Sector.Avatar,
        MapPos=data.MapPos, MapStateId=data.MapStateId, AllianceId=data.AllianceData.AllianceId,
        AllianceRankId=data.AllianceData.RankId, TournamentIdToUserScores=scores_of_player(game),
        PhotoUrl=game.user.SocialData.PhotoUrl, SectorSkinId=NO_SKIN, CountryCode=data.Sector.CountryCode,
        MobilizersCount=data.AllianceData.MobilizersCount, LastSectorRobberyDate=data.WorldData.LastSectorRobberyDate,
        LastMissileStrikeDate=data.WorldData.LastMissileStrikeDate,
        ActiveVipLevel=vip.VipLevel if vip and vip.ActiveState else None,
        CharacterTypeId=character.TypeId if character else None,
        HasVipPanelSectorName=support.HasVipPanelSectorName if support else None,
        FutureCityAvailable=data.FutureCityData.FutureCityAvailable if data.FutureCityData else None,
        EffectItems=effects_to_show(game), ExternalSlots=outposts(game))


def effects_to_show(game: Game) -> list[dict]:
    return [LightEffectItem(TypeId=effect.TypeId, OwnerUserId=effect.OwnerUserId, Until=effect.ActiveState.Until,
                            Source=effect.Source, SourceItemId=effect.SourceItemId, Power=effect.ActiveState.Power).data
            for effect in (game.data.EffectData.EffectItems if game.data.EffectData else ()) if effect.ActiveState]


def outposts(game: Game) -> list[ExternalSlotNote]:
    """Returns the places of the player's buildings on the map."""
    slots_data = game.data.ExternalSlotsData
    buildings = {each.SlotId: ExternalBuildingInfo(
        IsBroken=each.IsBroken, IsDeploying=each.IsDeploying, BuildingTypeId=each.TypeId,
        Level=each.ConstructionInfo.Level) for each in all_buildings(game)}
    return [ExternalSlotNote(SlotId=slot.Id, MapPos=slot.Pos, KindId=slot.KindId, BuildingInfo=buildings.get(slot.Id))
            for slot in (slots_data.Slots if slots_data else ())]


@query("UserNoteManager.GetNotes", GetNotesInput)
def get_notes(game: Game, sent: GetNotesInput) -> dict[str, Any]:
    return {"u": chosen([game.translated(HEADQUARTERS), *game.state.UserNotes], sent.UserIds.raw),
            "a": chosen(game.state.AllianceNotes, sent.AllianceIds.raw),
            "l": chosen(game.state.LocationNotes, sent.LocationIds.raw)}


@public_query("GetUserNotes", UserNotesInput)
def get_user_notes(game: Game, sent: UserNotesInput) -> dict[str, Any]:
    notes = [game.translated(HEADQUARTERS), *game.state.UserNotes]
    by_social_id = [note for note in [*notes, own_note(game).data] if note.get("s") in sent.UserSocialIds.raw]
    return {"z": chosen(notes, sent.UserIds.raw) + by_social_id}


@public_query("GetAllianceNotes", list)
def get_alliance_notes(game: Game, ids: list[int]) -> list[dict]:
    return chosen(game.state.AllianceNotes, ids)


@query("GetLocationNotes", LocationNotesInput)
def get_location_notes(game: Game, sent: LocationNotesInput) -> list[dict]:
    return chosen(game.state.LocationNotes, sent.LocationIds.raw)
