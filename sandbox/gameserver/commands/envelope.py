"""The data that each request of a player has besides its input, and that each answer has besides its output."""

from __future__ import annotations

from copy import deepcopy
from typing import Callable

from ..game import Game
from ..mail.mailbox import delete_messages, mark_read
from ..records.dragon import UserDragonData
from ..records.envelope import RefreshResultsDto, RequestDto, ResponseDto
from ..records.player import FavoriteLocation, FavoriteUser
from ..sector.economy import collect_local_storage
from ..sector.treasure import open_box

REFRESH_USER_NOTES_MS = 300_000
REMOVED = -1


def apply_piggyback(game: Game, sent: RequestDto) -> None:
    """Applies the small actions that the client collects instead of sending a request for each. The client has already
    applied them itself, so they don't raise the revision."""
    data = game.data
    mark_read(game, sent.MessagesMarkAsReadIds.raw)
    delete_messages(game, sent.MessagesRemoveIds.raw)
    read = set(sent.GlobalMessagesMarkAsReadIds.raw)
    if read and data.GlobalMessagesData:
        data.GlobalMessagesData.UnreadMessageIds = [
            message for message in data.GlobalMessagesData.UnreadMessageIds if message not in read]
    if sent.UpdatedSettings is not None:
        data.UserGameSettings = sent.UpdatedSettings
    if sent.UpdatedChatSettings is not None:
        data.UserChatSettings = sent.UpdatedChatSettings
    if sent.LastVipChatMessageId and data.VipSupportData is not None:
        data.VipSupportData.LastVipChatMessageId = sent.LastVipChatMessageId
    if sent.DenyLowLevelUserSendMessage is not None and data.MessageData:
        data.MessageData.DenyLowLevelUserSendMessage = sent.DenyLowLevelUserSendMessage
    for favourite in sent.FavoriteUsers:
        replace_favourite(data.KnownUsersData.FavoriteUsers, favourite, "UserId")
    for favourite in sent.FavoriteLocations:
        replace_favourite(data.KnownUsersData.KnownLocations, favourite, "Id")
    game.save_soon()


def collect_finds(game: Game, sent: RequestDto) -> Callable[[], None]:
    """Gives the player what they have collected since the last request, because they may pay with it now. Returns a
    function that takes the content of boxes back if the request is refused. Collected resources don't need that,
    because the server recognizes a click that the client sends again."""
    data = game.data
    for click in sent.ClickedResourceBuildingIds:
        if click.ClickId <= data.Sector.LastResourceBuildingClickId:
            continue  # The client repeats this because it didn't get the answer.
        building = data.Sector.SectorScene.SceneObjects.find(Id=click.BuildingId)
        if building is not None and click.CollectedResources is not None:
            collect_local_storage(game, building, click.CollectedResources)
            data.Sector.LastResourceBuildingClickId = click.ClickId
    if not sent.OpenedBoxes:
        return lambda: None
    before = [(record, deepcopy(record.data)) for record in (data.Account, data.TreasureData, data.StatsData) if record]
    for opened in sent.OpenedBoxes:
        open_box(game, opened)

    def take_back() -> None:
        for record, held in before:
            record.data.clear()
            record.data.update(held)

    return take_back


def hit_monster(game: Game, count: int) -> Callable[[], None]:
    """Applies the player's hits on the dragon's monster since the last request. Returns a function that takes them back
    if the request is refused, because the client then sends them again."""
    before = game.data.DragonData
    if not count or not before:
        return lambda: None
    dragon = UserDragonData(deepcopy(before.data))
    for hit in [each for each in dragon.MonsterHitsList if not each.Used][:min(count, dragon.HitsCount)]:
        hit.Used = True
        dragon.HitsCount -= 1
        dragon.DragonPoints += hit.Points
    game.data.DragonData = dragon
    return lambda: setattr(game.data, "DragonData", before)


def replace_favourite(favourites, favourite: FavoriteUser | FavoriteLocation, key: str) -> None:
    former = favourites.find(**{key: getattr(favourite, key)})
    if former is not None:
        favourites.remove(former)
    if favourite.TypeId != REMOVED:
        favourites.append(favourite)


def fill_answer(game: Game, sent: RequestDto, answer: ResponseDto, current: bool) -> None:
    """Fills in the envelope of an answer. It has the whole state of the player, unless the client knows everything
    already."""
    answer.ServerTime = game.clock.now()
    answer.RefreshUserNoteTimeoutMs = REFRESH_USER_NOTES_MS
    answer.UserRevision = game.data.Revision
    if sent.IsForceRefresh or not current:
        answer.UserGameData = game.data
    else:
        answer.UserNormalizationTime = game.now
    if sent.RefreshRequests is not None and sent.RefreshRequests.RefreshKnownUserNotes:
        answer.RefreshResults = RefreshResultsDto({"n": game.state.UserNotes})
