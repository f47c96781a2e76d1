"""Tests what the other players write to the player and in the chat."""

import unittest

from gameserver.army.encounters import win_raid
from gameserver.clock import Clock
from gameserver.game import Game
from gameserver.mail.mailbox import delete_messages
from gameserver.opening import open_game
from gameserver.players import sayings
from gameserver.players.acquaintances import ATTACKED_BY, record_interaction
from gameserver.players.neighbours import REGION, plan_chat_answer, play
from gameserver.quests.rewards import add_experience
from gameserver.records.battles import BattleResult
from gameserver.records.enums import MessageTypeId
from gameserver.records.player import MessageBody
from gameserver.simulation import bring_up_to_date
from gameserver.world import World
from tests.client import FOLDER

MINUTE_MS, HOUR_MS, DAY_MS, WEEK_MS = 60_000, 3_600_000, 86_400_000, 604_800_000
ALLY, RIVAL, ROBBER, LONER = 1002, 1003, 1005, 1009


def new_game(name: str = "world") -> Game:
    game, _ = open_game(World(f"{FOLDER}/{name}.json"), Clock(), None, False)
    play(game, 1)
    return game


def letters(game: Game) -> list[MessageBody]:
    return [message.Body for message in game.data.MessageData.Messages
            if message.Body.TypeId == MessageTypeId.UserMessage]


def wait(game: Game, time: int) -> None:
    game.clock.set(game.now + time)
    bring_up_to_date(game)


class SayingsTest(unittest.TestCase):
    def test_answers_fit_the_players_message(self) -> None:
        member, beginner = new_game(), new_game("beginner")
        beginner.user.SocialData.Locale = "de-DE"
        record_interaction(beginner, ROBBER, ATTACKED_BY)
        for game, user_id, text, answers in (
                (beginner, ALLY, "Hi, can I JOIN?", sayings.HOW_TO_JOIN),
                (beginner, RIVAL, "Kann ich eurer Allianz beitreten?", sayings.HOW_TO_JOIN),
                (beginner, ALLY, "Thanks! How do I become a member?", sayings.HOW_TO_JOIN),
                (beginner, ALLY, "Do you remember me? Can you help?", sayings.ANSWERS_TO_QUESTIONS),
                (beginner, RIVAL, "Hi! Any tips for me?", sayings.ANSWERS_WITH_TIPS),
                (beginner, RIVAL, "Hallo! Hat jemand einen Tipp?", sayings.ANSWERS_WITH_TIPS),
                (beginner, ROBBER, "Why did you attack me?", sayings.ANSWERS_OF_ENEMIES),
                (member, ALLY, "Who will join my attack?", sayings.ANSWERS_TO_QUESTIONS),
                (member, ALLY, "Hi, who can send me titanite?", sayings.HOW_TO_HELP),
                (member, ALLY, "Braucht jemand Hilfe?", sayings.HOW_TO_HELP),
                (member, ALLY, "I can help.", sayings.OTHER_ANSWERS),
                (member, ALLY, "Thanks for your help! How are you?", sayings.ANSWERS_TO_THANKS),
                (member, LONER, "Can you send me troops?", sayings.ANSWERS_TO_QUESTIONS),
                (member, ALLY, "Vielen Dank!!", sayings.ANSWERS_TO_THANKS),
                (member, ALLY, "*moin*", sayings.GREETING_ANSWERS),
                (member, ALLY, "They hit this tower.", sayings.OTHER_ANSWERS),
                (member, ALLY, "\N{THUMBS UP SIGN}", sayings.OTHER_ANSWERS),
                (member, ALLY, None, sayings.OTHER_ANSWERS),
                (member, LONER, "We need players like you.", sayings.OTHER_ANSWERS),
                (member, RIVAL, "Don't attack our tower!", sayings.ANSWERS_OF_ENEMIES),
                (member, RIVAL, "Thx for the loot", sayings.ANSWERS_TO_THANKS)):
            with self.subTest(text):
                expected = [game.translated(each).format(game.data.Sector.Name) for each in answers]
                self.assertCountEqual([sayings.answer(game, user_id, text) for _ in answers], expected)

    def test_a_beginner_without_friends_gets_an_answer(self) -> None:
        game = new_game("beginner")
        plan_chat_answer(game, REGION, "Hello!")
        wait(game, MINUTE_MS)
        answer = game.state.Chat[REGION][-1]
        self.assertIn(answer["m"], [text.format(game.data.Sector.Name) for text in sayings.GREETING_ANSWERS])

    def test_friends_go_on_writing_and_dont_repeat_themselves(self) -> None:
        """The player has blocked a friend, reads nothing for four weeks, and then deletes all letters each day."""
        game = new_game()
        game.data.MessageData.BlackList = [ALLY]
        start, known, written, chat = game.now, len(letters(game)), [], {}
        for day in range(6 * 7):
            wait(game, DAY_MS)
            written += letters(game)[known:]
            if day >= 4 * 7:
                delete_messages(game, [message.Header.Id for message in game.data.MessageData.Messages])
            known = len(letters(game))
            chat.update({message["i"]: message for messages in game.state.Chat.values() for message in messages})

        self.assertNotIn(ALLY, [letter.UserIdFrom for letter in written])
        small_talk = [letter for letter in written if letter.Text in sayings.LETTERS]
        chatter = [(message["t"], message["m"]) for message in chat.values() if message["m"] in sayings.CHATTER]
        self.assertTrue(19 <= len(small_talk) <= 23, len(small_talk))
        self.assertTrue(76 <= len(chatter) <= 92, len(chatter))
        self.check_pauses(chatter, 20 * DAY_MS)
        self.check_pauses([(letter.Time, letter.Text) for letter in small_talk], 6 * WEEK_MS)
        reading_starts = start + 4 * WEEK_MS
        self.check_pauses([(letter.Time, letter.UserIdFrom) for letter in small_talk if letter.Time < reading_starts],
                          WEEK_MS)
        about_flags = [letter.Text for letter in written
                       if letter.Time < reading_starts and "captured our alliance's flag" in letter.Text]
        self.assertEqual(len(about_flags), len(set(about_flags)))

    def check_pauses(self, things: list[tuple[int, object]], pause: int) -> None:
        """Checks that nothing returns before this pause is over. Each entry has the time and what was seen then."""
        last_times: dict[object, int] = {}
        for time, thing in things:
            self.assertGreaterEqual(time - last_times.get(thing, 0), pause, thing)
            last_times[thing] = time

    def test_each_fifth_level_brings_a_letter(self) -> None:
        game = new_game()
        account, location = game.data.Account, game.data.RaidData.Locations[0]
        account.Level, account.Experience, game.data.RaidData.MaxWonLevel = 8, 0, 3
        for experience in game.configuration.data.UserLevelData.PointsForLevel.raw[8:11]:
            add_experience(game, experience - account.Experience)
            wait(game, HOUR_MS)
        for location.Level in 4, 5, 5, 6:
            win_raid(game, location, BattleResult(Experience=0), game.now)
            wait(game, HOUR_MS)
        praise = [letter.Text.split("!")[0] for letter in letters(game) if letter.Text.startswith("You've")]
        self.assertEqual(praise, ["You've reached level 10", "You've won a level 5 raid"])
