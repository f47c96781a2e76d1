"""The data that each request of a player has besides its input, and that each answer has besides its output."""

from __future__ import annotations

from copy import deepcopy
from typing import Callable

from ..game import Game
from ..mail.mailbox import delete_messages, mark_read
from ..records.dragon import UserDragonData
from ..records.envelope import AutoRefreshRequestDto, RefreshResultsDto, RequestDto, ResponseDto
from ..records.player import FavoriteLocation, FavoriteUser
from ..sector.economy import collect_local_storage
from ..sector.treasure import open_box

REFRESH_USER_NOTES_MS = 300_000  # After this time, the client asks for the notes of players again.
REMOVED = -1  # the type that the client gives a favourite to remove it
# A request can have these members even if the player has done nothing. For example, the client sends a refresh each
# second. `Value` is the input of the command, which decides itself whether the player has done something.
IN_EACH_REFRESH = {AutoRefreshRequestDto.fields[name].wire for name in (
    "KnownUserRevision", "KnownServerTime", "KnownQuestIds", "LastKnownMessageId", "RefreshRequests",
    "CurrentUserSessionStartTime", "CurrentUserSessionInGameTimeMs", "IsForceRefresh", "DenyLowLevelUserSendMessage",
    "KnownAllianceEffectsUpdateTime", "KnownServiceMessageIds", "ChatRefresh", "FailoverStatistics", "MapRefresh",
    "JournalRefresh", "Value")}


def apply_piggyback(game: Game, sent: RequestDto) -> None:
    """Applies the small actions that come with another request, such as read messages and changed settings. The client
    has already applied them itself, so they don't raise the revision."""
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
    for favorite in sent.FavoriteUsers:
        replace_favorite(data.KnownUsersData.FavoriteUsers, favorite, "UserId")
    for favorite in sent.FavoriteLocations:
        replace_favorite(data.KnownUsersData.KnownLocations, favorite, "Id")
    if not IN_EACH_REFRESH.issuperset(sent.data):  # The player has done something.
        game.save_deed()


def collect_finds(game: Game, sent: RequestDto) -> Callable[[], None]:
    """Gives the player what they have collected since the last request: resources from buildings, and the content of
    boxes. This happens before the command itself, because the player may pay with these resources. If the command is
    refused, the client closes the boxes again, and the player can open them once more. So the caller must then call the
    returned function, which takes the content of the boxes back. Clicks on buildings don't have to be undone, because
    the client repeats them with the same ids, and the server skips these."""
    data = game.data
    for click in sent.ClickedResourceBuildingIds:
        if click.ClickId <= data.Sector.LastResourceBuildingClickId:
            continue  # The client repeats this click because it didn't get the answer.
        building = data.Sector.SectorScene.SceneObjects.find(Id=click.BuildingId)
        if building is not None and click.CollectedResources is not None:
            collect_local_storage(game, building, click.CollectedResources)
            data.Sector.LastResourceBuildingClickId = click.ClickId
    if not sent.OpenedBoxes:
        return lambda: None
    changed_by_boxes = (data.Account, data.TreasureData, data.StatsData)
    records_before = [(record, deepcopy(record.data)) for record in changed_by_boxes if record]
    for opened in sent.OpenedBoxes:
        open_box(game, opened)

    def take_back() -> None:
        for record, data_before in records_before:
            record.data.clear()
            record.data.update(data_before)

    return take_back


def hit_monster(game: Game, count: int) -> Callable[[], None]:
    """Applies the hits on the dragon's monster that the player has made since the last request. Returns a function that
    undoes the hits. The caller must call it if the request is refused, because the client then sends the hits again."""
    before = game.data.DragonData
    if not count or not before:
        return lambda: None
    dragon = UserDragonData(deepcopy(before.data))
    remaining_hits = [each for each in dragon.MonsterHitsList if not each.Used]
    for hit in remaining_hits[:min(count, dragon.HitsCount)]:
        hit.Used = True
        dragon.HitsCount -= 1
        dragon.DragonPoints += hit.Points
    game.data.DragonData = dragon
    return lambda: setattr(game.data, "DragonData", before)


def replace_favorite(favorites, favorite: FavoriteUser | FavoriteLocation, key: str) -> None:
    former = favorites.find(**{key: getattr(favorite, key)})
    if former is not None:
        favorites.remove(former)
    if favorite.TypeId != REMOVED:
        favorites.append(favorite)


def fill_answer(game: Game, sent: RequestDto, answer: ResponseDto, is_client_current: bool) -> None:
    """Fills in the envelope of an answer. If the client doesn't have the player's current state, or asks for it, the
    answer has the whole state. Otherwise the answer has only the present time as `UserNormalizationTime`, and the
    client brings its own copy up to date."""
    answer.ServerTime = game.clock.now()
    answer.RefreshUserNoteTimeoutMs = REFRESH_USER_NOTES_MS
    answer.UserRevision = game.data.Revision
    if sent.IsForceRefresh or not is_client_current:
        answer.UserGameData = game.data
    else:
        answer.UserNormalizationTime = game.now
    if sent.RefreshRequests is not None and sent.RefreshRequests.RefreshKnownUserNotes:
        answer.RefreshResults = RefreshResultsDto({"n": game.state.UserNotes})  # the public data of all players
