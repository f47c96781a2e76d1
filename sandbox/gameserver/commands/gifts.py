"""Gifts between friends, and gift codes."""

from __future__ import annotations

from ..configuration import amounts, resources_of
from ..errors import (
    BAD_GIFT_CODE, ENOUGH_GIFT_CODES_TODAY, GIFT_CODES_ARE_BLOCKED, GIFT_IS_TAKEN, OBJECT_NOT_FOUND, Refusal)
from ..game import Game
from ..quests.deeds import COMPLETED
from ..records.common import Resources
from ..records.configuration import UserPrize
from ..records.envelope import (
    AcceptFreeGiftsOutput, AcceptGiftsInput, CalculateRewardOutput, ClaimSessionChestRewardOutput, GiftCodeInput,
    GiftCodeOutput, InitializeGiftsInput, InitializeGiftsOutput, SendGiftsInput)
from ..records.player import FreeGift, FreeGiftsInfo, GiftUserData
from ..records.quests import QuestState
from ..sector.economy import add_amounts, add_resources
from ..times import HOUR_MS, MINUTE_MS
from .registry import action, refreshing_action

ACCEPTED_A_DAY = 10
LONGEST_CODE = 49
GIFT_QUEST = 190001  # the quest whose reward is the gift of a code
IN_A_CHEST = Resources.parse({"GoldMoney": 5, "Money": 500, "Uranium": 1000}, 0)


def gift_data_of(game: Game) -> FreeGiftsInfo:
    """Returns the record of gifts between friends. Creates it if there haven't been any yet."""
    stats = game.data.StatsData
    if stats.FreeGifts is None:
        stats.FreeGifts = FreeGiftsInfo(Gifts=[], SentToSocialIdsToday=[], AcceptedToday=0)
    return stats.FreeGifts


@action("InitializeGifts", InitializeGiftsInput)
def receive_gift_requests(game: Game, sent: InitializeGiftsInput) -> InitializeGiftsOutput:
    """Turns the gift requests that the client got from the social network into gifts that the player can accept. Known
    requests are skipped."""
    gift_data = gift_data_of(game)
    for request in sent.GiftRequests:
        if gift_data.Gifts.find(SocialRequestId=request.RequestId) is None:
            gift_data.Gifts.append(FreeGift(
                FromSocialId=request.FromSocialId, SocialRequestId=request.RequestId,
                DateCreated=request.CreatedTime, Bonus=False,
                Resources=Resources.parse(game.world["FreeGift"], 0)))
    return InitializeGiftsOutput(GiftInfo=gift_data)


@action("AcceptFreeGifts", AcceptGiftsInput)
def accept_gifts(game: Game, sent: AcceptGiftsInput) -> AcceptFreeGiftsOutput:
    """Gives the player the resources of friends' gifts. The player can accept only a limited number of gifts in a day.
    The others wait until the player accepts them on another day."""
    gift_data = gift_data_of(game)
    accepted_ids = []
    for request in sent.RequestIds.raw:
        # A request id has two parts, such as "123_456". The second one is the id of the receiver. Like the client, the
        # server finds the gift by the first part.
        start, separator, _ = request.partition("_")
        found = next((gift for gift in gift_data.Gifts
                      if separator and gift.SocialRequestId.startswith(start)), None)
        if found is not None and gift_data.AcceptedToday < ACCEPTED_A_DAY:
            gift_data.Gifts.remove(found)
            gift_data.AcceptedToday += 1
            add_resources(game, amounts(found.Resources))
            accepted_ids.append(request)
    # `RemoveOnClient` makes the client delete the requests in the social network. Otherwise the player could accept the
    # same gifts again.
    return AcceptFreeGiftsOutput(RemovedRequestIds=accepted_ids, Account=game.data.Account, RemoveOnClient=True)


@action("SendFreeGifts", SendGiftsInput)
def send_gifts(game: Game, sent: SendGiftsInput) -> list[str]:
    """Records that the player has sent gifts to friends today. Returns the friends who play this game, because the
    others can't get a gift."""
    social_ids = {other_player.SocialId for other_player in game.players}
    sent_today = gift_data_of(game).SentToSocialIdsToday
    existing_friends = [social_id for social_id in sent.Receivers.raw if social_id in social_ids]
    for social_id in existing_friends:
        if social_id not in sent_today:
            sent_today.append(social_id)
    return existing_friends


@refreshing_action("Gift.ApplyCode", GiftCodeInput)
def apply_gift_code(game: Game, sent: GiftCodeInput) -> GiftCodeOutput:
    """Applies a gift code. The gift becomes the reward of a completed quest, and the player gets it by closing this
    quest. A wrong code isn't refused: the answer says that no gift was applied. After too many wrong codes, the player
    can't enter codes for some time."""
    if not sent.Code or len(sent.Code.strip()) > LONGEST_CODE:
        raise Refusal(BAD_GIFT_CODE, "Bad code")
    gift_data, now = game.data.GiftData, game.clock.now()
    if gift_data is None:
        gift_data = game.data.GiftData = GiftUserData(WrongAttempts=0, TodayGiftsApplied=0)
    require_codes_allowed(game, gift_data, now)
    code, used_codes = sent.Code.strip().upper(), game.state.GiftCodes
    gift = game.world["GiftCodes"].get(code)
    if code in used_codes:
        raise Refusal(GIFT_IS_TAKEN, "The gift has been taken")
    if gift is None:
        count_wrong_code(game, gift_data, now)
        return GiftCodeOutput(IsApplied=False)
    gift_data.WrongAttempts = 0
    gift_data.TodayGiftsApplied += 1
    used_codes.append(code)
    add_to_gift_quest(game, Resources.parse(gift, 0), now)
    return GiftCodeOutput(IsApplied=True)


def count_wrong_code(game: Game, gift_data: GiftUserData, now: int) -> None:
    """Counts a wrong gift code. After too many of them, the player can't enter codes for some time."""
    gift_data.WrongAttempts += 1
    if gift_data.WrongAttempts >= int(game.setting("gift_attempts:") or 0):
        gift_data.WrongAttempts = 0
        gift_data.BlockedTo = now + int(float(game.setting("gift_blockMinutes:") or 0) * MINUTE_MS)


def require_codes_allowed(game: Game, gift_data: GiftUserData, now: int) -> None:
    """Refuses gift codes for some time after too many wrong ones, and after the last code that the player may use in a
    day."""
    if (gift_data.BlockedTo or 0) > now:
        raise Refusal(GIFT_CODES_ARE_BLOCKED, "Codes is blocked")
    daily_limit = float(game.setting("gift_dailyLimit:") or "inf")
    if gift_data.TodayGiftsApplied >= daily_limit:
        raise Refusal(ENOUGH_GIFT_CODES_TODAY, "Today limit reached")


def add_to_gift_quest(game: Game, gift: Resources, now: int) -> None:
    """Adds resources to the reward of the completed quest that stands for gifts. Opens this quest if necessary."""
    quests = game.data.QuestData.OpenedStates
    quest = quests.find(QuestId=GIFT_QUEST)
    if quest is None:
        quest = QuestState(QuestId=GIFT_QUEST, PrototypeId=GIFT_QUEST, StateId=COMPLETED, TimeOpened=now,
                           Bonuses=UserPrize())
        quests.append(quest)
    quest.Bonuses.Resources = resources_of(add_amounts(amounts(quest.Bonuses.Resources), amounts(gift)))


@action("CalculateReward")
def look_into_chest(game: Game) -> CalculateRewardOutput:
    chest = game.data.SessionChestData
    if (chest.NextChestFinishTime or 0) > game.now:
        raise Refusal(OBJECT_NOT_FOUND, "The next chest isn't there yet")
    prize = chest.AvailableChestReward = UserPrize(Resources=IN_A_CHEST)
    return CalculateRewardOutput(Prize=prize)


@action("ClaimReward")
def take_chest_content(game: Game) -> ClaimSessionChestRewardOutput:
    """Gives the player the resources from the present chest. The player must have looked into this chest before. The
    next chest opens an hour later."""
    chest = game.data.SessionChestData
    if chest.AvailableChestReward is None:
        raise Refusal(OBJECT_NOT_FOUND, "Nobody has looked into the chest")
    add_resources(game, amounts(chest.AvailableChestReward.Resources))
    chest.AvailableChestReward = None
    chest.CompletedChestCount += 1
    chest.NextChestFinishTime = game.now + HOUR_MS
    return ClaimSessionChestRewardOutput(NextChestFinishTime=chest.NextChestFinishTime)
