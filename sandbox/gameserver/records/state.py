"""Everything that is saved of a game. The file has the members by their wire names, so that older saved games can be
read."""

from __future__ import annotations

from typing import Any, Callable

from ..fields import Date, Double, Field, Flag, Int, Long, Part, Record, String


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
    Antigen = Kept("antigen", dict)  # by tower; only older saved games have entries, which belong to the towers
    SentHome = Kept("sentHome", dict)  # by tower, when
    AttackersSentHome = Kept("attackersSentHome", dict)

    Announced = Kept("announced", dict)  # by quest of a tournament, when it begins
    Turn = Int("turn")
    War = Kept("war", dict)
    Glory = Kept("glory", dict)
    GeneralsEvent = Flag("generalsEvent")
    Events = Kept("events", dict)

    StoryEnds = Field("storyEnds")  # closed quests without a next one; older saved games don't have it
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
        """Deletes what the player knew as a member of an alliance. It begins anew if the player comes back."""
        for name in ("JointAttacks", "MemberTroops", "SeenCity", "ToldOfTowers", "ToldOfAttacks", "SentHome",
                     "AttackersSentHome", "Announced"):
            setattr(self, name, None)


class Neighbours(SavedRecord):
    """What the other players have done to the player, and what they will do next."""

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
