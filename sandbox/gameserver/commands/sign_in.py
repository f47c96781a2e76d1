"""The start of a session."""

from __future__ import annotations

from typing import Any

from ..army.lost_troops import resurrection_prices
from ..game import Game
from ..heroes.belongings import add_missing_belongings
from ..heroes.generals import update_generals_event
from ..languages import originals, texts_of, translated_copy, versions
from ..map.raids import update_strengths
from ..quests.announcements import announced_events
from ..quests.events import CHEAPER_SKINS, event_parameters, is_event_running, scrolls_event, skin_event
from ..quests.rewards import open_skills
from ..quests.tournaments import update_tournament_places
from ..quests.visits import give_beginner_prize, record_visit
from ..records.answers import AcceptUserAgreementOutput, PostSignInOutput
from ..records.login import SignInDto, SignInResultDto, SignInResultDto2
from ..records.player import MessageBody
from ..times import DAY_MS
from .contacts import radar_locations
from .ratings import places_in_ratings, rating_prizes
from .registry import COMMANDS, SignIn, plain, query


LAST_LESSON = 11  # the last step of the tutorial
# This sign-in parameter tells the client to open the popup with the daily prize after the start. "l" is the maximum
# number of popups that open automatically. "f" contains the types of these popups and their priorities. Type 5 is the
# daily prize, and 0 is the highest priority.
SHOWS_PRIZE = 'promotion_offer_auto_open_settings:{"l":1,"f":{"5":0}}'


def has_finished_tutorial(game: Game) -> bool:
    """Returns true after the last step of the tutorial."""
    lessons = game.data.QuestData.WizardData
    return lessons is not None and LAST_LESSON in lessons.CompletedWizards.raw


def translated_news(game: Game, texts: dict[str, str]) -> list[dict[str, Any]]:
    """Returns the news in the player's language. Their pictures are on this server."""
    return [{name: value.replace("{address}", game.address) if isinstance(value, str) else value
             for name, value in message.items()} for message in translated_copy(game.state.GlobalMessages, texts)]


def translate_world(game: Game) -> None:
    """Translates the names of locations, the messages of other players and the texts of the alliance into the player's
    language. A new game begins before this language is known, so its texts are English. Later, they are in the language
    that the player had before."""
    def translated(value: Any) -> Any:
        return game.translated(translated_copy(value, originals()))

    own_id = game.user.Id
    data = game.data
    # Translates a place's name only if it is still the name from the world file, in any language. versions() returns
    # this name in all languages. Other names were chosen by players, so they stay.
    names = {place["Id"]: place["Name"] for place in game.world["Start"].get("LocationNotes", ())}
    for place in game.locations:
        if place.Name in versions(names.get(place.Id)):
            place.Name = game.translated(names[place.Id])
    for message in data.MessageData.Messages:
        if message.Body.UserIdFrom != own_id:
            message.Body = MessageBody(translated(message.Body.data))
    for contact in data.KnownUsersData.FavoriteUsers:
        contact.Comment = translated(contact.Comment)
    alliance = game.alliance.AllianceData
    # Leaders choose the short name of the alliance, its long description and the names of its chat rooms, so these stay.
    # Only the room "Newcomers" comes from the world file.
    chosen = {room.Name for room in alliance.ChatData.Rooms.values()} if alliance.ChatData else set()
    if alliance.AppearanceData:
        chosen |= {alliance.AppearanceData.ShortName, alliance.AppearanceData.ExtendedDescription}
    kept = {name: name for name in chosen - versions("Newcomers")}
    texts = texts_of(game.user.SocialData.Locale or "")
    for record in alliance, data.AllianceData:
        record.data.update(translated_copy(translated_copy(record.data, originals() | kept), texts | kept))
    # "u" is the short name of the author's id, and "m" that of the text.
    for message in (message for messages in game.state.Chat.values() for message in messages):
        if message["u"] != own_id:
            message["m"] = translated(message["m"])


def sign_in(game: Game, sent: SignInDto) -> SignInResultDto2:
    """Starts a session and returns the whole game. Before that, brings the game up to date: for example, the player
    gets the prize for this day, and texts are translated. The answer lacks the configuration if the client has it
    already. To test a redirection, a test can set `redirect_to`. The next answer then contains only this address, and
    the client signs in there."""
    if game.redirect_to is not None:
        address = game.redirect_to
        game.redirect_to = None
        return SignInResultDto2(SignInResult=SignInResultDto(RedirectionSegmentAddress=address))
    now = game.clock.now()
    common = game.data.CommonData
    is_new_player = common.LastSignInTime == common.RegistrationTime
    days_away = now // DAY_MS - common.LastSignInTime // DAY_MS
    common.LastSignInTimePrev = common.LastSignInTime
    common.LastSignInTime = now
    add_missing_belongings(game)
    open_skills(game)
    vip_level_before = game.data.VipData.VipLevel if game.data.VipData else 0
    # record_visit() gives beginners a prize at their first visit of each day. The day of the registration doesn't count
    # as a new day. So the prize of that day is given here, at the first sign-in after the tutorial.
    has_prize = record_visit(game) or (has_finished_tutorial(game) and give_beginner_prize(game))
    update_strengths(game)
    update_tournament_places(game)
    generals_events = update_generals_event(game, now) + scrolls_event(game)
    translate_world(game)
    game.refresh_client()

    locale = game.user.SocialData.Locale or game.world["Cluster"]["Locale"]
    configuration = game.configuration.in_language(locale)
    result = whole_game(game, locale)
    result.StaticDataHash = configuration.hash
    result.ServerTime = now
    result.IsNewUser = is_new_player
    result.FirstSignInToday = days_away != 0
    result.VipLevelUp = game.data.VipData is not None and game.data.VipData.VipLevel > vip_level_before
    result.ActiveGeneralsEvents = generals_events
    if has_prize:
        # The world file can have this parameter with another value. The client uses the first one in the list.
        result.SignInParameters = [SHOWS_PRIZE, *result.SignInParameters]
    known = configuration.hash in sent.KnownStaticDataHashes.raw
    return SignInResultDto2(SignInResult=result,
                            StaticData=None if known else configuration.data)


def whole_game(game: Game, locale: str) -> SignInResultDto:
    """Starts a session, and returns everything that the client needs for it, except for the configuration."""
    chat = game.world["Chat"]
    result = SignInResultDto(
        SessionId=game.start_session(), LocaleName=locale, SegmentId=0,
        RefreshTimeoutMs=1000, ChatUsersPerRadioRoom=chat["UsersPerRadioRoom"],
        ChatUsersPerRegionalRoom=chat["UsersPerRegionalRoom"],
        ChatMaxMessagesPerRoom=chat["MaxMessagesPerRoom"], AutoRefreshEnabled=True, RegisteredToday=False,
        User=game.user, UserFriendIds=game.data.KnownUsersData.FriendUserIds.raw,
        SignInParameters=game.parameters + event_parameters(game), ResurrectionPrices=resurrection_prices(game),
        EngineProducts=game.world.products(), EngineBilling=game.world.billing(game.address),
        LastClientVersion=game.world["LastClientVersion"], AbTestGroupIds=[],
        ServerInfo=game.world.server_info(), DynamicMinesConfiguration=game.world["Deposits"], UserIP="127.0.0.1",
        ActiveSubscriptions=game.world.subscriptions(), SubscriptionExposureEnabled=True,
        UserNotes=game.state.UserNotes, AllianceNotes=game.state.AllianceNotes, LocationNotes=game.state.LocationNotes,
        LastGlobalMessages=translated_news(game, texts_of(locale)), ServiceGlobalMessages=[],
        UpcomingGlobalEventQuests=announced_events(game),
        Quests=translated_copy(plain(game.world.quests()), texts_of(locale)))
    # The client has separate lists for running and future discounts.
    if is_event_running(game, CHEAPER_SKINS):
        result.ActiveStaticDiscounts = skin_event(game)
    else:
        result.UpcomingStaticDiscounts = skin_event(game)
    return result


COMMANDS["SignIn2"] = SignIn(sign_in, SignInDto)


@query("PostSignIn")
def post_sign_in(game: Game) -> PostSignInOutput:
    return PostSignInOutput(
        RadarResult=radar_locations(game), RatingResult=places_in_ratings(game, game.user.Id),
        RatingPrizes={1: rating_prizes(1)})


@query("Touch")
def touch(game: Game) -> dict[str, Any]:
    return {}


@query("GetTouch", list)
def get_touch(game: Game, social_ids: list[str]) -> int | None:
    return game.data.CommonData.LastActivityTime if f"um{game.user.Id}" in social_ids else None


@query("UserAgreement.Accept", dict)
def accept_agreement(game: Game, sent: dict) -> AcceptUserAgreementOutput:
    return AcceptUserAgreementOutput(Token=f"agreed-{game.user.Id}")
