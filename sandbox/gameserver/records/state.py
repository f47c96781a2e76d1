"""All that is saved of a game. The members stand in the file by their wire names, so that games of before go on."""

from typing import Any, Callable

from ..fields import Date, Double, Field, Flag, Int, Long, Part, Record, String


class Kept(Field):
    """Plain data that is there as soon as it is asked for."""

    def __init__(self, wire: str, make: Callable[[], Any]) -> None:
        super().__init__(wire)
        self.make = make

    def __get__(self, record: Record | None, owner: type | None = None) -> Any:
        return self if record is None else record.data.setdefault(self.wire, self.make())


class GameState(Record):
    User = Field("user")
    UserNotes = Kept("userNotes", list)
    AllianceNotes = Kept("allianceNotes", list)
    LocationNotes = Kept("locationNotes", list)
    GlobalMessages = Kept("globalMessages", list)
    Chat = Kept("chat", dict)  # by room

    Configuration = String("configuration")  # its hash
    Known = Field("known")  # what the world was like at the last save
    Actions = Kept("actions", dict)
    Time = Date("time")
    MachineTime = Date("machineTime")
    LaterTimes = Kept("laterTimes", list)

    Session = String("session")
    Key = String("key")  # of the account, by which the device finds the game; older versions had one for all
    Mail = Part("mail", "GlobalAuthCredentials")
    Facebook = Part("facebook", "FacebookCredentials")
    IsLeft = Flag("isLeft")  # by a guest, who can't come back

    # None when the player is alone.
    Neighbours = Part("neighbours", "Neighbours")
    Fallen = Kept("fallen", dict)  # by player or place: troops that haven't been replaced yet
    Robbed = Kept("robbed", dict)  # by player
    Garrisons = Kept("garrisons", dict)  # by raid location
    Repairs = Kept("repairs", list)
    FallenCities = Kept("fallenCities", dict)
    Rebuilt = Kept("rebuilt", dict)

    # The alliance that the player is in, or was in last.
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
    Antigen = Kept("antigen", dict)  # by tower
    SentHome = Kept("sentHome", dict)  # by tower, when
    AttackersSentHome = Kept("attackersSentHome", dict)

    Announced = Kept("announced", dict)  # by quest of a tournament, when it begins
    Turn = Int("turn")
    War = Kept("war", dict)
    Glory = Kept("glory", dict)
    GeneralsEvent = Flag("generalsEvent")
    Events = Kept("events", dict)

    StoryEnds = Kept("storyEnds", list)  # closed quests without a next one
    StoryQuests = Kept("storyQuests", list)  # opened out of their turn
    Reports = Kept("reports", list)
    MoreLoot = Kept("moreLoot", dict)  # by unit
    Collected = Kept("collected", dict)  # by mine, when

    Orders = Kept("orders", dict)
    Paid = Double("paid")
    Lent = Kept("lent", dict)
    UsedUnpaid = Kept("usedUnpaid", dict)
    Campaigns = Kept("campaigns", dict)
    LastChoice = Date("lastChoice")
    AsksForRating = Flag("asksForRating")
    GiftCodes = Kept("giftCodes", list)
    LinkShared = Date("linkShared")

    def end_membership(self) -> None:
        """What the player knew as a member of an alliance. Whoever comes back begins anew, too."""
        for name in ("JointAttacks", "MemberTroops", "SeenCity", "ToldOfTowers", "ToldOfAttacks", "SentHome",
                     "AttackersSentHome", "Announced"):
            setattr(self, name, None)


class Neighbours(Record):
    """What the other players have done about this one."""

    Deeds = Int("n")
    Next = Long("next")
    Seed = Int("seed")
    Answers = Kept("answers", list)  # that are to be given in the chat
    Replies = Kept("replies", list)  # to the player's messages, not sent yet
    LastTexts = Kept("lastTexts", list)  # the last three answers and replies
    Attacked = Long("attacked")
    Warned = Date("warned")  # that the first days are over
    FlagTaken = Date("flag")
    Traded = Kept("traded", dict)  # by friend, when last
    GuestsUntil = Kept("guestsUntil", dict)  # likewise
    Donated = Long("donated")
    Bought = Long("bought")
