"""Everything that is saved of a game. The file has the members by their wire names, so that older saved games can be
read."""

from __future__ import annotations

from typing import Any, Callable

from ..fields import Date, Double, Field, Flag, Int, List, Long, Part, Record, String


class Kept(Field):
    """A plain list or dictionary that always exists. Only a SavedRecord can have such members."""

    def __init__(self, wire: str, make: Callable[[], Any]) -> None:
        super().__init__(wire)
        self.make = make

    def __set__(self, record: Record, value: Any) -> None:
        """Setting None empties the list or dictionary."""
        record.data[self.wire] = self.make() if value is None else value


class SavedRecord(Record):
    """A record that creates its missing lists and dictionaries as soon as it gets its data, so reading them later
    changes nothing."""

    kept: tuple[Kept, ...] = ()

    def __init_subclass__(cls) -> None:
        super().__init_subclass__()
        cls.kept = tuple(field for field in cls.fields.values() if isinstance(field, Kept))

    def __init__(self, data: dict[str, Any] | None = None, /, **values: Any) -> None:
        super().__init__(data, **values)
        for field in self.kept:
            if field.wire not in self.data:
                self.data[field.wire] = field.make()


class GameState(SavedRecord):
    User = Field("user")
    UserNotes = Kept("userNotes", list)
    AllianceNotes = Kept("allianceNotes", list)
    LocationNotes = Kept("locationNotes", list)
    GlobalMessages = Kept("globalMessages", list)
    Chat = Kept("chat", dict)  # room -> messages

    Content = String("configuration")  # the hash of the content at the last save
    Known = Field("known")  # the ids of the quests and items that existed at the last save
    Actions = Kept("actions", dict)
    Time = Date("time")
    MachineTime = Date("machineTime")
    LaterTimes = Kept("laterTimes", list)

    Session = String("session")
    SessionStart = Date("sessionStart")  # None if an older version has started the session
    Key = String("key")  # the account's key, by which the device finds the game; older versions saved none
    Mail = Part("mail", "GlobalAuthCredentials")
    Facebook = Part("facebook", "FacebookCredentials")
    IsLeft = Flag("isLeft")  # True if a guest has logged out. Guests can't come back.

    # The actions of the other players. None if there are no other players.
    Neighbours = Part("neighbours", "Neighbours")
    Fallen = Kept("fallen", dict)  # player or location -> fallen troops that haven't been replaced yet
    Robbed = Kept("robbed", dict)  # player -> robbed resources that haven't been replaced yet
    # Player -> when the player became an enemy. `EditTime` in the list of enemies is the time of the latest attack.
    EnemySince = Kept("enemySince", dict)
    Garrisons = Kept("garrisons", dict)  # raid location -> troops that defend it
    Repairs = Kept("repairs", list)
    FallenCities = Kept("fallenCities", dict)
    Rebuilt = Kept("rebuilt", dict)

    # The player's present alliance, or the last one if the player has left it.
    Alliance = Part("alliance", "Alliance")
    City = Part("city", "LocationCityData")
    OtherAlliances = Kept("otherAlliances", dict)
    OtherCities = Kept("otherCities", dict)
    JointAttacks = Kept("jointAttacks", list)
    MemberTroops = Kept("memberTroops", dict)
    SeenCity = Field("seenCity")
    ToldOfTowers = Kept("toldOfTowers", dict)
    ToldOfAttacks = Kept("toldOfAttacks", list)
    Towers = Kept("towers", dict)
    Antigen = Kept("antigen", dict)  # tower -> its antigen; only games that older servers saved have entries
    SentHome = Kept("sentHome", dict)  # tower -> when the player sent other members' troops home
    AttackersSentHome = Kept("attackersSentHome", dict)
    PaidUntil = Long("paidUntil")  # the end of the last alliance mission that brought the player a chest
    Refused = Kept("refused", dict)  # player -> when the player declined their request to join, or removed them

    Announced = Kept("announced", dict)  # quest of a tournament -> when the tournament begins
    Turn = Int("turn")
    War = Kept("war", dict)
    Glory = Kept("glory", dict)
    GeneralsEvent = Flag("generalsEvent")
    Events = Kept("events", dict)

    StoryEnds = Field("storyEnds")  # closed quests without a next one; older saved games don't have it
    QuestsOpenedEarly = Kept("storyQuests", list)  # quests that were opened out of their turn
    Reports = Kept("reports", list)
    MoreLoot = Kept("moreLoot", dict)  # unit -> factor for its loot
    Collected = Kept("collected", dict)  # mine -> when the player last collected its resources
    PaidPrices = Kept("paidPrices", dict)  # building or technology -> what the player paid for its latest level

    Orders = Kept("orders", dict)
    SoldThisWeek = List("soldToday", Int(""))  # products that the player has bought this week
    Paid = Double("paid")
    Lent = Kept("lent", dict)
    UsedUnpaid = Kept("usedUnpaid", dict)
    Campaigns = Kept("campaigns", dict)
    LastChoice = Date("lastChoice")
    AsksForRating = Flag("asksForRating")
    GiftCodes = Kept("giftCodes", list)
    LinkShared = Date("linkShared")
    UpkeepExplained = Date("upkeepExplained")  # when the player last got the letter about credits that have run out

    def end_membership(self) -> None:
        """Deletes what the player knew as a member of an alliance. These data begin anew if the player comes back."""
        for name in ("JointAttacks", "MemberTroops", "SeenCity", "ToldOfTowers", "ToldOfAttacks", "SentHome",
                     "AttackersSentHome", "Refused", "Announced"):
            setattr(self, name, None)


class Neighbours(SavedRecord):
    """The past and the next actions of the other players that concern the player."""

    Deeds = Int("n")
    Next = Long("next")
    Seed = Int("seed")
    Answers = Kept("answers", list)  # answers in the chat that haven't been given yet
    Replies = Kept("replies", list)  # replies to the player's messages that haven't been sent yet
    LastTexts = Kept("lastTexts", list)  # what others have said, each text once, with the latest last
    # The time of the last attack on the player. After the player has caught scouts, it is a day in the future, so that
    # nobody attacks until then.
    Attacked = Long("attacked")
    TowerAttack = Kept("towerAttack", dict)  # the announced attack on a tower; empty if there is none
    TowerAttackAnnounced = Long("towerAnnounced")  # when the last attack on a tower was announced
    Warned = Date("warned")  # when the player was told that the beginner's protection is over
    FlagTaken = Date("flag")
    Traded = Kept("traded", dict)  # friend -> when the friend last sent resources
    GuestsUntil = Kept("guestsUntil", dict)  # friend -> when the friend's troops go home
    Donated = Long("donated")
    Bought = Long("bought")
