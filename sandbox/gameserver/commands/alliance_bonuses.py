"""What alliances have earned: effects of tactics, achievements and flags."""

from __future__ import annotations

from typing import Any

from ..alliances import Permission, note_of, require_permission
from ..armies import add_to, counts_of
from ..errors import CANNOT_TAKE_BONUS, OBJECT_NOT_FOUND, TRIAL_PERIOD, Refusal
from ..game import Game
from ..flags import set_flags
from ..marches import location_note
from ..records.alliance import Alliance, ApplyEffectsInput, ReturnFlagInput
from ..records.player import Troops
from ..rewards import add_skill_points
from .alliance import alliance_action
from .registry import refreshing_action

FOR_OWN = 0
EARNED, TAKEN = 2, 3


@alliance_action("Alliance.ApplyEffects", ApplyEffectsInput)
def apply_effects(game: Game, alliance: Alliance, sent: ApplyEffectsInput) -> None:
    """The good ones are for the own alliance, the others for its enemies. Each uses up one of those that it has."""
    require_permission(game, alliance, Permission.City)
    now, tactics = game.data.NormalizationTime, alliance.AllianceData.TacticsData or {}
    is_own, wanted = sent.AllianceId == alliance.AllianceId, sent.EffectTypesIds.raw
    left = "b" if is_own else "d"
    bonus = next((each for each in tactics.get("b", [])
                  if each["t"] == sent.TournamentPrototypeId and each["e"] > now), {})
    kinds = {kind["i"]: kind for kind in game.configuration.data.AllianceData.TacticsData["t"]}
    if bonus.get(left, 0) < len(wanted) or any(
            kind not in kinds or (kinds[kind]["a"] == FOR_OWN) != is_own for kind in wanted):
        raise Refusal(OBJECT_NOT_FOUND, "The alliance has no such effects")
    bonus[left] -= len(wanted)
    effects = [{"e": kind, "t": bonus["t"], "a": alliance.AllianceId, "f": now, "d": bonus["e"]} for kind in wanted]
    note = note_of(game, sent.AllianceId)
    note.ActiveTacticsEffects = [*(note.ActiveTacticsEffects or []), *effects]
    note.Revision += 1
    if is_own:
        tactics["e"] = [*tactics.get("e", []), *effects]


@refreshing_action("AllianceAchievement.ApplyBonus", int)
def take_achievement_bonus(game: Game, type_id: int) -> None:
    """Of all levels that the player has had a part in."""
    own, rules = game.data.AllianceData, game.configuration.data.AllianceData
    held = next((each for each in game.data.StatsData.AllianceAchievementsExtended.raw if each["t"] == type_id), None)
    kind = next((each for each in rules.AchievementTypes.raw if each["i"] == type_id), None)
    if held is None or kind is None or own.AllianceId is None:
        raise Refusal(CANNOT_TAKE_BONUS, "Cannot get bonus")
    if (own.TrialFinishExpectedDate or 0) > game.data.NormalizationTime:
        raise Refusal(TRIAL_PERIOD, "User should be in alliance for more then X days")
    for level, part in held.get("i", {}).items():
        if part.get("b") == EARNED:
            part.update({"b": TAKEN, "u": own.AllianceId})
            give(game, kind["li"][int(level) - 1].get("b", {}))


def give(game: Game, bonus: dict[str, Any]) -> None:
    add_skill_points(game, bonus.get("s", 0))
    add_to(game.data.TroopsData.Troops, counts_of(Troops(bonus.get("t", {}))))


@alliance_action("Tournament.ReturnAllianceFlagToOwner", ReturnFlagInput)
def return_flag(game: Game, alliance: Alliance, sent: ReturnFlagInput) -> None:
    """From the own city to the one that it belongs to."""
    require_permission(game, alliance, Permission.City)
    own, owner = location_note(game, -sent.OwnCityId), location_note(game, -sent.FlagOwnerCityId)
    flags = ((own or {}).get("l") or {}).get("tf", [])
    flag = next((each for each in flags if each["c"] == sent.FlagOwnerCityId and each["t"] == sent.TournamentId), None)
    if flag is None or owner is None:
        raise Refusal(OBJECT_NOT_FOUND, "The city has no such flag")
    set_flags(game, own, [each for each in flags if each is not flag])
    set_flags(game, owner, [*owner["l"].get("tf", []), flag])
