"""What the other players say in the chat and in their messages."""

from __future__ import annotations

import re

from ..army.marches import is_friend
from ..game import Game
from ..notes import user_note
from ..records.enums import MessageTypeId
from ..records.social import UserNote
from ..times import MINUTE_MS, WEEK_MS
from .acquaintances import has_fought

LEVELS_FOR_A_LETTER = 5  # Friends write about each fifth level.

CHATTER = (
    "Two hours until my new tanks are ready!", "My storage is full again.", "My dragon ate a whole caravan.",
    "Who's up for an attack tonight?", "Somebody left a tank in front of my gate.",
    "My scouts found raiders in the west.", "My general wants a bigger hat.", "Anyone need titanite?",
    "Rain again. Perfect weather for scouts.", "Keep your shields up tonight.",
    "I need more builders. And more coffee.", "What do dragons eat, anyway?", "My infantry can't swim. Good to know.",
    "Three raids before breakfast!", "I've named my tank Rosie.", "My caravans are late again.",
    "Finally beat that raider camp!", "Less talk, more towers!", "Who plundered me last night? Show yourself!",
    "One more level, then I'll go to bed.", "My Hospital has a waiting list.", "Level 5 walls, finally!",
    "My scouts say hello to everybody.", "Back from the front. Everybody's fine!",
    "Is a second builder worth the gold?", "Who put the Warehouse next to the missiles?",
    "Training troops all night again.", "Who's guarding our flag?", "My Bank is bigger than my house.",
    "Those raiders learn fast.", "Never attack before breakfast.", "Just lost all my scouts. Again.",
    "Who took the mine in the north?", "My walls have cracks. Does anyone have glue?",
    "Peace is nice, but a bit boring.", "Has anybody here tried missiles?",
    "My recruits marched in the wrong direction.", "Anyone else awake?", "I can hear your artillery from here.",
    "Titanite, titanite, all I need is titanite.")
LETTERS = (
    "The raiders are getting bolder. I've doubled my guards.", "I just beat the raiders next door. Great loot!",
    "My best troops are on the march, so it's quiet here tonight.", "Your base is looking strong. Nice work!",
    "My scouts came back with nothing but wet boots.", "The settlement in the east is free again.",
    "One of my caravans got lost in the fog. It's back now.", "My new general hasn't lost a battle yet.",
    "I've finally researched what I had put off for weeks.",
    "Someone is scouting around here. Keep your troops at home tonight.",
    "I've traded half my uranium for titanite. I hope that was clever.",
    "My walls held against three attacks last night!", "My new Barracks are ready. That took long enough!",
    "My Hospital is full. Maybe I should attack less.",
    "My dragon has learned to open the gate. Nobody here sleeps well.",
    "I've painted my tanks green. Now I can't find them.", "My cook has joined the infantry. Dinner was better before.",
    "My new radar works. I can even see your kitchen light.",
    "Three of my scouts got lost. They found a nice lake, though.", "I've moved my missiles away from the party tent.",
    "My general takes naps in the Bunker and calls it strategy.", "My last raid went wrong, but everybody came home.",
    "My Warehouse is so full that the door won't close.",
    "I've won a medal for bravery. I was only looking for my hat.",
    "My recruits can march in step now. Most of them, anyway.", "There was thunder all night. I hope it was thunder.",
    "I've counted my titanite twice. It's still not enough.",
    "My dog chased away two enemy scouts. He got a sausage for each.",
    "I've built a wall around my wall. You never know.", "The raiders sent me a postcard. From my own base.")
LEVEL_REACHED = "You've reached level {0}! Who can stop you now?"
RAID_WON = "You've won a level {0} raid! Even my veterans are talking about it."
FLAG_LOST = (
    "{0} captured our flag! Who'll help me get it back?", "Our flag is at {0}'s city. Let's go and get it!",
    "{0} has our flag. I want it back!")
FLAG_LOST_LETTER = ("{0} captured our alliance's flag. Win a battle at their city to get it back, then station troops "
                    "in our city to protect it.")
# {0} is the name of the tower, and {1} the alliance that attacks it.
TOWER_THREATS = ("Our alliance wants the tower “{0}”. We'll come for it tomorrow!",
                 "Enjoy your tower “{0}” while you can. Tomorrow it will be ours.",
                 "We attack your tower “{0}” tomorrow. Let's see who guards it.")
TOWER_LOST = "{1} took our tower “{0}”. Let's win it back!"
TOWER_HELD = "{1} attacked our tower “{0}”, but we held it!"
NO_HELP_LEFT = "We can't spare any more today. Tomorrow we'll help you again!"
TROOPS_WANTED, REVENGE_WANTED = "They are attacking tonight!", "Plundered my base."  # in requests for help
CITY_FOUNDED = "Our alliance has founded a city! You'll find it in your Consulate."
WARNING = ("Your beginner protection has ended. Other players can now attack your base. Keep some troops at home or "
           "activate a shield.")

# Answers to the player's messages. The first five groups answer messages with certain words. More such words would
# lead to wrong answers. For example, "Don't attack our tower!" isn't a question about towers.
JOINING = {"join", "member", "beitreten", "mitglied"}
HOW_TO_JOIN = (
    "Sure, {0}! You can send a request to any alliance from your Consulate. If you have none yet, build one.",)
THANKS = {"thanks", "thank", "thx", "danke", "dank"}
ANSWERS_TO_THANKS = ("You're welcome, {0}!", "Anytime, {0}!")
HELP = {"help", "helps", "send", "hilfe", "hilft", "helfen", "schickt", "schicken"}
HOW_TO_HELP = ("You can ask for help and help others in the Consulate under “Help”, {0}!",)
TIPS = {"tip", "tips", "tipp", "tipps"}
ANSWERS_WITH_TIPS = ("Follow your quests, {0}. And never let your builders rest!",)
GREETINGS = {"hello", "hi", "hey", "hallo", "moin", "servus"}
GREETING_ANSWERS = ("Hello, {0}!", "Hi, {0}!", "Good to see you, {0}!", "Hey, {0}! How is your base?")
ANSWERS_OF_ENEMIES = ("See you on the battlefield, {0}!", "Nothing personal, {0}.")
ANSWERS_TO_QUESTIONS = (
    "Sorry, {0}, I'm in the middle of a battle. Ask the others!", "No idea, {0}. I've just got up!")
OTHER_ANSWERS = ("I'll keep that in mind, {0}.", "Good to know, {0}!", "Tell me more, {0}!")


def next_text(game: Game, texts: tuple[str, ...]) -> str:
    """Returns the one of the texts that was used longest ago, in the player's language."""
    former = game.state.Neighbours.LastTexts
    chosen = min(texts, key=lambda text: former.index(text) if text in former else -1)
    game.state.Neighbours.LastTexts = [*(text for text in former if text != chosen), chosen]
    return game.translated(chosen)


def answer(game: Game, user_id: int, text: str | None) -> str:
    """Returns another player's answer to the player's message `text`."""
    return next_text(game, possible_answers(game, user_id, text or "")).format(game.data.Sector.Name)


def possible_answers(game: Game, user_id: int, text: str) -> tuple[str, ...]:
    words = set(re.findall(r"\w+", text.lower()))
    own_alliance_id = game.data.AllianceData.AllianceId
    # Members of an alliance who write "join" mean something else, such as a joint attack.
    if words & JOINING and own_alliance_id is None:
        return HOW_TO_JOIN
    if words & THANKS:
        return ANSWERS_TO_THANKS
    is_ally = own_alliance_id is not None and user_note(game, user_id).AllianceId == own_alliance_id
    if words & HELP and "?" in text and is_ally:
        return HOW_TO_HELP
    if words & TIPS:
        return ANSWERS_WITH_TIPS
    if words & GREETINGS:
        return GREETING_ANSWERS
    if is_enemy(game, user_id):
        return ANSWERS_OF_ENEMIES
    return ANSWERS_TO_QUESTIONS if "?" in text else OTHER_ANSWERS


def is_enemy(game: Game, user_id: int) -> bool:
    """Returns true if both players are in alliances, but not in the same one, or if they have fought with each other.
    Friends are never enemies."""
    are_in_alliances = None not in (game.data.AllianceData.AllianceId, user_note(game, user_id).AllianceId)
    return not is_friend(game, user_id) and (are_in_alliances or has_fought(game, user_id))


def possible_writers(game: Game, time: int) -> list[UserNote]:
    """Returns the friends who can write a letter to the player now. The player hasn't blocked them, and has read their
    letters of the last week. The client's list shows only the last letter of each friend, so a new one would hide an
    unread one."""
    mail = game.data.MessageData
    busy_ids = {*mail.BlackList.raw, *(reply["u"] for reply in game.state.Neighbours.Replies)}
    busy_ids |= {message.Body.UserIdFrom for message in mail.Messages
                 if message.Body.TypeId == MessageTypeId.UserMessage and not message.Header.IsRead
                 and message.Body.Time > time - WEEK_MS}
    return [note for note in game.players if note.Id not in busy_ids and is_friend(game, note.Id)]


def praise_player(game: Game, text: str, level_before: int, level: int) -> None:
    """Lets a friend write to the player, a minute later, if the player has just reached level 5, 10, 15 and so on.
    `text` is LEVEL_REACHED for the player's level, or RAID_WON for the highest level of the raids that the player has
    won."""
    if level // LEVELS_FOR_A_LETTER == level_before // LEVELS_FOR_A_LETTER or not game.has_other_players:
        return
    writers = possible_writers(game, game.now)
    if writers:
        game.state.Neighbours.Replies.append({"t": game.now + MINUTE_MS, "u": writers[level % len(writers)].Id,
                                              "m": game.translated(text).format(level)})
