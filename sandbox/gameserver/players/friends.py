"""Friends who join the game through a link that the player has shared, and the prizes for them."""

from __future__ import annotations

from typing import Iterator

from ..configuration import amounts, resources_of
from ..fields import Items
from ..game import Game
from ..mail.mailbox import notify_player
from ..notes import user_note
from ..records.enums import MessageTypeId
from ..records.player import Achievement, SocialInvitation, UserInvitationData
from ..sector.economy import GOLD
from ..timed_events import TimedEvent, background_event_source
from ..times import DAY_MS, HOUR_MS
from .newcomers import add_newcomer

REGISTERED, GROWN_UP = 29, 30  # achievements for friends who have joined, or have reached GROWN_UP_LEVEL
COMES_MS, GROWS_MS = 3 * HOUR_MS, 2 * DAY_MS  # the time until a friend joins, and from then until GROWN_UP_LEVEL
FIRST_LEVEL, GROWN_UP_LEVEL = 5, 15
HELLO = "I got your link, Commander. My base is ready. Now show me how to win!"


def share_link(game: Game) -> None:
    """Lets a friend join some hours later. Only one friend is on the way at a time. Without other players, nobody
    joins."""
    if game.has_other_players and game.state.LinkShared is None:
        game.state.LinkShared = game.now
        game.save_soon()


@background_event_source
def friend_arrivals(game: Game) -> Iterator[TimedEvent]:
    """Lets the server play friends who follow the player's link to the game. Yields the time at which a friend joins
    after the player has shared the link. Also yields the times at which these friends reach GROWN_UP_LEVEL, which
    brings the player a reward."""
    if game.state.LinkShared is not None:
        yield game.state.LinkShared + COMES_MS, add_invited_friend
    data = game.data.InvitationData
    grown_up_ids = {each.UserId for each in data.ReachedLevelInvitations} if data else set()
    for each in data.AcceptedInvitations if data else ():
        if each.UserId not in grown_up_ids:
            yield each.Date + GROWS_MS, lambda game, now, each=each: raise_level_of_friend(game, each, now)


def add_invited_friend(game: Game, now: int) -> None:
    """Lets an invited friend join the game. The friend greets the player, who can get an achievement for it. The world
    file has a list of such friends. If all of them have joined, nobody comes."""
    game.state.LinkShared = None
    note = add_newcomer(game, "Friends", FIRST_LEVEL, 1, now)
    if note is None:
        return
    if game.data.InvitationData is None:
        game.data.InvitationData = UserInvitationData()
    data = game.data.InvitationData
    data.AcceptedInvitations.append(
        SocialInvitation(UserSocialId=note.SocialId, UserId=note.Id, Name=note.FullName, Date=now))
    data.InvitedUserCount += 1
    game.data.KnownUsersData.FriendUserIds.append(note.Id)
    achieve_with_friends(game, REGISTERED, data.AcceptedInvitations)
    notify_player(game, MessageTypeId.UserMessage, now, UserIdFrom=note.Id,
                  Text=game.translated(HELLO))
    game.refresh_client()


def raise_level_of_friend(game: Game, invitation: SocialInvitation, now: int) -> None:
    """Raises an invited friend to the level that brings the player a reward."""
    data = game.data.InvitationData
    note = user_note(game, invitation.UserId)
    note.Level = max(note.Level, GROWN_UP_LEVEL)
    note.Revision += 1
    data.ReachedLevelInvitations.append(SocialInvitation({**invitation.data, "d": now}))
    achieve_with_friends(game, GROWN_UP, data.ReachedLevelInvitations)
    game.refresh_client()


def achieve_with_friends(game: Game, kind: int, invited: Items) -> None:
    """Gives the player the achievement for this number of invited friends, if there is one. `kind` is REGISTERED or
    GROWN_UP."""
    levels = game.configuration.data.AchievementData.AchievementTypes.find(TypeId=kind).LevelInfos
    for number, level in enumerate(levels, 1):
        if level.Value == len(invited):
            prize = amounts(level.Resources)
            prize[GOLD] += level.GoldMoneyPrize
            game.data.StatsData.Achievements.append(Achievement(
                TypeId=kind, Level=number, IsPrizeAvailable=True, Resources=resources_of(prize),
                Troops=level.TroopsPrize, SkillPoints=level.SkillPoints))
