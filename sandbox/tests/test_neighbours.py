"""Tests that the other players stay interesting for months."""

from __future__ import annotations

import unittest
from random import Random

import gameserver.commands  # noqa: F401  These modules load all records that a world can contain.
from gameserver.alliance.alliances import end_membership, join
from gameserver.alliance.joint_attacks import enemy_places, slots_for, troops_info
from gameserver.alliance.wars import CURRENT_ROUND, NUMBER_OF_ROUNDS, end_round
from gameserver.army.armies import counts_of, troops_of, unit_staying_at
from gameserver.army.marches import moving_state, new_unit
from gameserver.army.visitors import receive_visitor
from gameserver.commands.alliance import remove_member
from gameserver.commands.alliance_members import decline_all_requests, decline_request, invite_user
from gameserver.commands.joint_attacks import attack_data_of
from gameserver.game import Game
from gameserver.notes import held_towers, location_note, target_id, user_note
from gameserver.players.neighbours import (
    allies, attack_player, enemies, join_players_attack, play, trade_with_player)
from gameserver.players.others import defenders, resources_of_player, rob_player
from gameserver.players.passers_by import ATTACK, CARAVAN, REINFORCEMENT, on_their_way
from gameserver.records.attacks import UserCooperativeAttack
from gameserver.records.enums import AllianceMemberRankId, MapObjectTypeId, MarchOrderId, ObjectTypeId
from gameserver.records.player import TroopsPayload, Unit
from gameserver.records.social import LocationNote
from gameserver.sector.economy import TITANITE
from gameserver.simulation import bring_up_to_date
from gameserver.times import DAY_MS, HOUR_MS, MINUTE_MS
from tests.test_random_requests import ServerHere

ELEPHANT, CYBER_DOG = ObjectTypeId.ArmouredUnit4, ObjectTypeId.InfantryUnit2
STRONGEST = 1002  # This neighbour has level 25.
OWN_ALLIANCE, WITHOUT_CITY = 501, 504
MINE, TOWER = 2001, 2006


def pass_days(game: Game, days: int) -> None:
    """Lets days pass. The player signs in each day."""
    for _ in range(days):
        game.clock.set(game.now + DAY_MS)
        bring_up_to_date(game)


def letters(game: Game, part: str) -> list[str]:
    """Returns the texts of the player's letters that contain a part."""
    return [message.Body.Text for message in game.data.MessageData.Messages if part in (message.Body.Text or "")]


def guard(game: Game, place: LocationNote, troopers: int) -> None:
    """Stations troops of the player at a tower or a mine."""
    game.data.WorldData.Units.append(Unit(
        UnitId=place.Id, OwnerUserId=game.user.Id, TargetUserId=target_id(place.Id),
        TargetTypeId=MapObjectTypeId.UserOrLocation, StateInTargetSector={},
        TroopsPayload=TroopsPayload(Order=MarchOrderId.Reinforcement,
                                    Troops=troops_of({ObjectTypeId.InfantryUnit1: troopers}))))


class NeighboursOfGrownPlayersTest(unittest.TestCase):
    def test_neighbours_are_a_match_for_grown_players_only(self) -> None:
        game = ServerHere().game
        neighbour, tower = user_note(game, STRONGEST), location_note(game, target_id(TOWER))
        for own_level, elephants, titanite, guards in (
                (1, 0, 10_000, 70), (14, 0, 10_000, 70), (20, 21, 13_600, 122), (40, 133, 22_100, 297)):
            with self.subTest(own_level):
                game.data.Account.Level = own_level
                self.assertEqual(defenders(game, neighbour).get(ELEPHANT, 0), elephants)
                self.assertEqual(sum(defenders(game, tower).values()), guards)
                self.assertEqual(resources_of_player(game, neighbour)[TITANITE], titanite)
        for _ in range(2):  # What was robbed is replaced within a day.
            self.assertEqual(rob_player(game, neighbour, room=100_000)[TITANITE], titanite / 2)
            self.assertEqual(resources_of_player(game, neighbour)[TITANITE], titanite / 2)
            game.clock.set(game.now + DAY_MS)
            bring_up_to_date(game)
        neighbour.Level = game.data.Account.Level = 60  # The player's largest army can still win.
        self.assertEqual(defenders(game, neighbour)[ELEPHANT], 800)

    def test_attacks_cost_grown_players_a_few_percent_of_the_troops(self) -> None:
        game = ServerHere().game
        play(game, seed=1)
        for player in (game.data.Account, *game.players):
            player.Level = 36
        for number in 3000, 300:
            shares = []
            for seed in range(20):
                game.data.TroopsData.Troops = troops_of({ObjectTypeId.ArmouredUnit3: number})
                game.data.WorldData.Units = []
                game.state.Neighbours.Next = game.now + DAY_MS  # Nobody else does anything.
                attack_player(game, Random(seed), game.now)
                game.clock.set(game.now + DAY_MS // 2)
                bring_up_to_date(game)
                shares.append(1 - sum(counts_of(game.data.TroopsData.Troops).values()) / number)
            with self.subTest(number):
                self.assertGreater(max(shares), 0.02)
                self.assertLess(max(shares), 0.15)

    def test_nobody_attacks_for_a_day_after_scouts_were_caught(self) -> None:
        for dogs in 100, 0:
            with self.subTest(dogs):
                game = ServerHere().game
                play(game, seed=1)
                game.data.TroopsData.Troops = troops_of({CYBER_DOG: dogs})
                scouts = Unit(UnitId=900, OwnerUserId=STRONGEST, TargetUserId=game.user.Id,
                              TargetTypeId=MapObjectTypeId.UserOrLocation, StateMovingForward=moving_state(game.now, 0),
                              TroopsPayload=TroopsPayload(Order=MarchOrderId.Intelligence,
                                                          Troops=troops_of({CYBER_DOG: 10})))
                game.data.WorldData.Units = [scouts]
                receive_visitor(game, scouts, game.now)
                self.assertEqual(attack_player(game, Random(1), game.now + DAY_MS), not dogs)

    def test_a_garrison_holds_a_mine_even_if_many_troops_are_at_home(self) -> None:
        game = ServerHere().game
        play(game, seed=1)
        for player in (game.data.Account, *game.players):
            player.Level = 36
        game.data.TroopsData.Troops = troops_of({ObjectTypeId.ArmouredUnit3: 3000})
        game.data.ExternalSlotsData.BuildingsData.Buildings = []  # The mine is all that the player has on the map.
        mine = location_note(game, target_id(MINE))
        mine.OccupantUserId = game.user.Id
        guard(game, mine, 1000)
        for seed in range(50):
            attack_player(game, Random(seed), game.now + seed * DAY_MS)
        self.assertEqual(mine.OccupantUserId, game.user.Id)
        garrison = unit_staying_at(game, target_id(MINE))
        self.assertIn(sum(counts_of(garrison.TroopsPayload.Troops).values()), range(500, 1000))

    def test_others_attack_enemies_and_send_help_to_allies(self) -> None:
        game = ServerHere().game
        play(game, seed=1)
        kinds: dict[bool, set[int]] = {True: set(), False: set()}
        for _ in range(24):
            game.clock.set(game.now + HOUR_MS)
            bring_up_to_date(game)
            for march in on_their_way(game):
                owner, target = user_note(game, march.OwnerUserId), user_note(game, march.TargetUserId)
                kinds[owner.AllianceId == target.AllianceId].add(march.Kind)
        self.assertEqual(kinds, {True: {CARAVAN, REINFORCEMENT}, False: {ATTACK}})

    def test_a_rival_attacks_a_tower_each_week(self) -> None:
        for troopers in 0, 1000:
            with self.subTest(troopers=troopers):
                game = ServerHere().game
                play(game, seed=1)
                game.data.MessageData.BlackList.append(STRONGEST)  # The client hides this ally's messages.
                towers, lost, results = held_towers(game, OWN_ALLIANCE), 0, {}
                for tower in towers:
                    guard(game, tower, troopers)
                for _ in range(3 * 7):
                    pass_days(game, 1)
                    results |= {message["i"]: message["m"] for message in game.state.Chat[f"a.{OWN_ALLIANCE}"]
                                if "our tower" in message["m"] and message["u"] != STRONGEST}
                    for tower in towers:
                        lost += tower.OccupantAllianceId != OWN_ALLIANCE
                        tower.OccupantAllianceId = OWN_ALLIANCE  # The player wins it back.
                self.assertEqual((len(letters(game, "tower “")), len(results)), (3, 3))
                self.assertEqual(sum("took" in text for text in results.values()), lost)
                self.assertEqual(lost > 0, not troopers)
        # During a long absence, there are at most two attacks.
        game.clock.set(game.now + 70 * DAY_MS)
        bring_up_to_date(game, is_away=True)
        self.assertLessEqual(len(letters(game, "tower “")), 5)

    def test_a_war_ends_even_if_a_league_was_empty(self) -> None:
        """The first alliance of the higher league can be added during the war."""
        game = ServerHere().game
        war = next(state for state in game.data.QuestData.OpenedStates if state.RoundData)
        war.RoundData[CURRENT_ROUND] = war.RoundData[NUMBER_OF_ROUNDS]
        game.state.War["fighting"][str(war.QuestId)] = {"1": [alliance.Id for alliance in game.alliances], "2": []}
        end_round(game, war)
        self.assertEqual(game.state.War["leagues"], {})

    def test_the_leader_founds_a_city(self) -> None:
        """Allies attack cities together only if they have a city themselves."""
        game = ServerHere().game
        play(game, seed=1)
        end_membership(game)
        join(game, WITHOUT_CITY, AllianceMemberRankId.Recruit)
        for days, cities, founded in (14, 0, 0), (7, 2, 1):
            pass_days(game, days)
            for tower in game.locations:
                if tower.TowerInfo:
                    tower.OccupantAllianceId = WITHOUT_CITY
            self.assertEqual((len(enemy_places(game)), len(letters(game, "founded a city"))), (cities, founded))

    def test_a_leader_has_something_new_to_decide_each_day(self) -> None:
        game = ServerHere().game
        play(game, seed=1)
        game.data.AllianceData.RankId = AllianceMemberRankId.Leader
        data = game.alliance.AllianceData
        data.HelpData.Requests = []
        removed = data.MembershipData.Members.find(RankId=AllianceMemberRankId.Trainee).UserId
        remove_member(game, game.alliance, removed)
        refused, kinds_of_help = [removed], set()
        for _ in range(21):
            pass_days(game, 1)
            asking = [request.UserId for request in data.MembershipData.RequestsReceived]
            self.assertFalse({note.Id for note in enemies(game)}.intersection(asking), "They would lose their chance")
            kinds_of_help |= {request.TypeId for request in data.HelpData.Requests}
            refused += asking
            for user_id in asking[:1]:
                decline_request(game, game.alliance, user_id)
            decline_all_requests(game, game.alliance)
        self.assertGreater(len(refused), 14)
        self.assertEqual(len(refused), len(set(refused)), "Nobody asks again so soon")
        self.assertEqual(kinds_of_help, {1, 2, 3, 4})
        # Even if everybody is a friend, there are only two caravans a day.
        game.data.KnownUsersData.FriendUserIds = [note.Id for note in game.players]
        game.state.Neighbours.Traded = None
        self.assertEqual(sum(trade_with_player(game, Random(seed), game.now) for seed in range(10)), 2)

    def test_members_of_other_alliances_answer_an_invitation(self) -> None:
        game = ServerHere().game
        game.data.AllianceData.RankId = AllianceMemberRankId.Leader
        invite_user(game, game.alliance, next(note.Id for note in game.players if note.AllianceId == WITHOUT_CITY))
        game.clock.set(game.now + MINUTE_MS)
        bring_up_to_date(game)
        self.assertEqual(len(letters(game, "Thanks for the invitation")), 1)

    def test_allies_strengthen_a_joint_attack(self) -> None:
        """An ally also brings a tenth of the player's tanks, unless the player has used up the attack's limit."""
        tanks, number = ObjectTypeId.ArmouredUnit3, 1000
        for share_of_limit, minutes, expected in (0.5, 60, 100), (1.0, 60, 0), (0.5, 1, None):
            with self.subTest(share_of_limit=share_of_limit, minutes=minutes):
                game = ServerHere().game
                play(game, seed=1)
                me, slots = game.user.Id, slots_for(game.user.Id, opened=2, number=6)
                slots[0].UserId, slots[0].TroopsInfo = me, troops_info(game, {tanks: number})
                attack_data_of(game).Attacks.append(UserCooperativeAttack(
                    Id=7, TargetSectorId=target_id(TOWER), Slots=slots, DepartureTime=game.now + minutes * MINUTE_MS,
                    MaxConsumption=-slots[0].TroopsInfo.MoneyConsumption / share_of_limit))
                new_unit(game, me, me, CooperativeAttackId=7, StateInTargetSector={},
                         TroopsPayload=TroopsPayload(Troops=troops_of({tanks: number})))
                has_joined = join_players_attack(game, Random(1), game.now)
                self.assertEqual(has_joined, expected is not None)
                if has_joined:
                    unit = game.data.WorldData.Units[-1]
                    self.assertIn(unit.OwnerUserId, {note.Id for note in allies(game)})
                    self.assertEqual(counts_of(unit.TroopsPayload.Troops).get(tanks, 0), expected)
