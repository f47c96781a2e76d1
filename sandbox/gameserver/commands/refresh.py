"""The refresh that the client asks for again and again. It brings the player's state, the chat and the map."""

from __future__ import annotations

import json
from copy import deepcopy

from ..alliance.city_growth import city_of
from ..alliance.towers import fortifications
from ..army.armies import unit_staying_at
from ..game import Game
from ..mail.chat_rooms import News, add_chat_message, announce_tower_event
from ..notes import target_id
from ..records.answers import AllianceNotification, AllianceNotificationData
from ..records.cities import LocationCityData, LocationTowerData
from ..records.envelope import AutoRefreshRequestDto, AutoRefreshResponseDto, RequestDto
from ..records.social import LocationNote
from ..times import MINUTE_MS
from .chat import refresh_chat
from .joint_attacks import attacks_of_alliance
from .map import refresh_map
from .registry import COMMANDS, Action


# The types of the events that the server reports to the members of an alliance.
TECHNOLOGY_FINISHED, UPGRADE_STARTED, UPGRADE_FINISHED, CITY_CHANGED, CITY_FOUNDED, CITY_MOVED = 3, 4, 5, 6, 7, 8
ATTACKS_CHANGED = 350
TOWER_FINISHED, FORTIFICATION_FINISHED = 301, 311
WHOLE = ""  # the key for the level of the tower itself


def notify_members(game: Game, event: AllianceNotification, place: LocationNote | None = None) -> None:
    """Sends an event to the members of the alliance. It travels as a chat message that nobody sees."""
    text = json.dumps({"d": game.clock.now(), "n": [event.data]}
                      | ({"i": place.Id, "r": place.Revision} if place else {}))
    add_chat_message(game, f"an.{game.alliance.AllianceId}", 0, "", text)


def notify_of_city(game: Game) -> None:
    """Sends the members of the player's alliance news about the alliance's city. The news says what has changed since
    the last call, such as a finished upgrade. The client then requests the city again."""
    alliance = game.alliance
    city_data = alliance.AllianceData.AllianceCityData
    if not city_data or not city_data.AllianceCityId:
        return
    location, city = city_of(game, alliance)
    stationed = unit_staying_at(game, target_id(city_data.AllianceCityId))
    present_state = deepcopy({"city": city.data, "troops": stationed and stationed.data, "revision": location.Revision})
    last_state = game.state.SeenCity
    game.state.SeenCity = present_state
    if last_state == present_state:
        return
    known = LocationCityData(last_state["city"]) if last_state else None
    # `known` is None at the first refresh after the player has joined the alliance. Another `TimeCreated` means that
    # the alliance has founded a new city. In both cases, there is no earlier state of this city to compare with. The
    # only possible news is that the city has just been founded.
    if known is None or known.TimeCreated != city.TimeCreated:
        is_new = game.now - city.TimeCreated < MINUTE_MS
        if is_new:
            notify_members(game, AllianceNotification(
                Type=CITY_FOUNDED, Data=AllianceNotificationData(Position=location.MapPos)))
        return
    for event in changes_of_city(known, city, location):
        notify_members(game, event, location)


def changes_of_city(known: LocationCityData, city: LocationCityData,
                    location: LocationNote) -> list[AllianceNotification]:
    """Returns the news for the members about the changes of the alliance's city. `known` is the former state of the
    city, and `city` the present one."""
    # CITY_CHANGED must come last: the client then loads the whole city, and ignores any further news about it. So all
    # other news is inserted before it.
    events = [AllianceNotification(Type=CITY_CHANGED)]
    if city.Level > known.Level:
        events.insert(0, AllianceNotification(Type=UPGRADE_FINISHED, Data=AllianceNotificationData(Level=city.Level)))
    former = {each.TypeId: each.ConstructionObjInfo.Level for each in known.TechnologyData.Technologies}
    for each in city.TechnologyData.Technologies:
        if each.ConstructionObjInfo.Level > former.get(each.TypeId, 0):
            events.insert(0, AllianceNotification(Type=TECHNOLOGY_FINISHED, Data=AllianceNotificationData(
                TechId=each.TypeId, Level=each.ConstructionObjInfo.Level)))
    if city.UpgradeFinishTime not in (None, known.UpgradeFinishTime):
        events.insert(0, AllianceNotification(Type=UPGRADE_STARTED, Data=AllianceNotificationData(
            StartTime=city.UpgradeStartTime, FinishTime=city.UpgradeFinishTime)))
    if city.LastTeleportationTime != known.LastTeleportationTime:
        events.insert(0, AllianceNotification(Type=CITY_MOVED, Data=AllianceNotificationData(
            Position=location.MapPos, TeleportationTime=city.LastTeleportationTime)))
    return events


def notify_of_towers(game: Game) -> None:
    """Tells the members which upgrades of towers and their fortifications have ended since the last call. If a whole
    tower has a higher level now, all players get this as news."""
    known_levels, own_alliance_id = game.state.ToldOfTowers, game.data.AllianceData.AllianceId
    for location in game.locations:
        saved_tower = game.state.Towers.get(str(location.Id))
        if saved_tower is None or own_alliance_id is None or location.OccupantAllianceId != own_alliance_id:
            continue
        tower = LocationTowerData(saved_tower)
        levels = {WHOLE: tower.Level} | {str(each.TypeId): each.Level for each in fortifications(tower)}
        # At the first call for a tower, there are no earlier levels to compare with. `before` is then equal to
        # `levels`, so nothing is reported.
        before = known_levels.setdefault(str(location.Id), levels)
        known_levels[str(location.Id)] = levels
        for part, level in levels.items():
            if level > before.get(part, 0):
                is_whole = part == WHOLE
                notify_members(game, AllianceNotification(
                    Type=TOWER_FINISHED if is_whole else FORTIFICATION_FINISHED, Data=AllianceNotificationData(
                        TechId=None if is_whole else int(part), Level=level)), location)
                if is_whole:
                    announce_tower_event(game, News.TowerRaised, location, own_alliance_id, TowerLevel=level)


def notify_of_attacks(game: Game) -> None:
    """Tells the members that the joint attacks of the alliance have changed."""
    planned = attacks_of_alliance(game).Attacks.raw
    if planned != game.state.ToldOfAttacks:
        game.state.ToldOfAttacks = deepcopy(planned)
        notify_members(game, AllianceNotification(Type=ATTACKS_CHANGED))


class AutoRefresh(Action):
    request = AutoRefreshRequestDto
    answer = AutoRefreshResponseDto
    changes = False

    def _act(self, game: Game, envelope: RequestDto) -> AutoRefreshResponseDto:
        """Returns the changes of the chat and the map since the client's last refresh. News about the alliance's city,
        towers and joint attacks travels in the chat, so this news is first added to the chat."""
        assert isinstance(envelope, AutoRefreshRequestDto)
        notify_of_city(game)
        notify_of_towers(game)
        notify_of_attacks(game)
        answer = AutoRefreshResponseDto(ChatRefresh=refresh_chat(game, envelope.ChatRefresh))
        if envelope.MapRefresh:
            answer.MapRefresh = refresh_map(game, envelope.MapRefresh)
        return answer


COMMANDS["AutoRefresh"] = AutoRefresh(None, None)
