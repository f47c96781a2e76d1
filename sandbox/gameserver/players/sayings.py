"""What the other players say in the chat and in their messages."""

CHATTER = ("My storage is full again.", "Who's up for an attack tonight?", "My scouts found raiders in the west.",
           "Anyone need titanite?", "Keep your shields up tonight.", "What do dragons eat, anyway?",
           "Three raids before breakfast!", "My caravans are late again.",
           "Who plundered me last night? Show yourself!", "Level 5 walls, finally!",
           "Is a second builder worth the gold?", "Who's guarding our flag?", "Just lost all my scouts. Again.")
FLAG_LOST = "{0} captured our flag! Who helps me get it back?"
FLAG_LOST_LETTER = ("{0} captured our alliance's flag. Win a battle at their city to get it back, then station troops "
                    "in our city to protect it.")
# Answers in the chat and replies to messages. They are chosen at random, so each one has to fit any question, offer or
# news.
ANSWERS = ("Let me think about it, {0}.", "What do the others think?", "Tell us more, {0}.",
           "I'm in a battle, {0}. Let's talk later.", "Send me a message about it, {0}.")
# When a chat message begins with one of the words in GREETINGS, another player returns the greeting.
GREETINGS = ("hello", "hi", "hey", "hallo", "moin", "servus")
GREETING_ANSWERS = ("Hello, {0}!", "Hi, {0}!", "Good to see you, {0}!", "Hey, {0}! How is your base?")
REPLIES = ("I can't say yet, {0}. My troops are in a battle.", "Let me sleep on it, {0}.",
           "Hard to say, {0}. What would you do?")
# Friends send these letters to the player. If the player answers, the friend sends a random text from REPLIES. Such a
# reply doesn't fit a question or an offer, so no letter may contain one.
LETTERS = ("I just beat the raiders next door. Great loot!", "Your base is looking strong. Nice work!",
           "The settlement in the east is free again.", "My new general hasn't lost a battle yet.",
           "Someone is scouting around here. Keep your troops at home tonight.",
           "My walls held against three attacks last night!", "My Hospital is full. Maybe I should attack less.")
WARNING = ("Your beginner protection has ended. Other players can now attack your base. Keep some troops at home or "
           "activate a shield.")
