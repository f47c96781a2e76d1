"""The bonuses that alliances have earned in tournaments and by achievements."""

from __future__ import annotations

from ..alliance.alliances import Permission, require_alliance_note, require_permission
from ..alliance.flags import set_flags
from ..army.armies import add_to, counts_of
from ..errors import CANNOT_TAKE_BONUS, OBJECT_NOT_FOUND, TRIAL_PERIOD, Refusal
from ..game import Game
from ..heroes.powers import active_tactics
from ..notes import location_note, target_id
from ..quests.rewards import add_skill_points
from ..quests.tournaments import fights_for_flags
from ..records.alliance import Alliance, AllianceTacticsData, AllianceTacticsEffect, ApplyEffectsInput, ReturnFlagInput
from ..records.social import AllianceNote
from .alliance import alliance_action
from .registry import refreshing_action

FOR_OWN_ALLIANCE = 0  # the `ApplyingType` of effects that help
EARNED, TAKEN = 2, 3  # states of the bonus for an achievement


@alliance_action("Alliance.ApplyEffects", ApplyEffectsInput)
def apply_effects(game: Game, alliance: Alliance, sent: ApplyEffectsInput) -> None:
    """Applies tactics effects, such as a faster or slower march, to an alliance. Helpful effects (buffs) are only for
    the player's own alliance, and harmful ones (debuffs) only for other alliances. In each tournament, an alliance
    earns a number of buffs and debuffs. `tactics_bonus` counts how many of them it can still apply."""
    require_permission(game, alliance, Permission.City)
    now = game.now
    tactics = alliance.AllianceData.TacticsData or AllianceTacticsData()
    target_alliance = require_alliance_note(game, sent.AllianceId)
    own_public_data = require_alliance_note(game, alliance.AllianceId)
    wanted_ids = sent.EffectTypesIds.raw
    is_for_own_alliance = sent.AllianceId == alliance.AllianceId
    counter_name = "BuffsCount" if is_for_own_alliance else "DebuffsCount"
    tactics_bonus = next((each for each in tactics.EffectsBonuses
                          if each.TournamentPrototypeId == sent.TournamentPrototypeId and each.ExpirationDate > now),
                         None)
    usable_ids = {kind.Id for kind in game.configuration.data.AllianceData.TacticsData.AllianceEffectTypes
                  if (kind.ApplyingType == FOR_OWN_ALLIANCE) == is_for_own_alliance}
    are_allowed = usable_ids.issuperset(wanted_ids)
    if tactics_bonus is None or getattr(tactics_bonus, counter_name) < len(wanted_ids) or not are_allowed:
        raise Refusal(OBJECT_NOT_FOUND, "The alliance has no such effects")
    if not is_for_own_alliance:
        use_up_protection(target_alliance, sent.TournamentPrototypeId, len(wanted_ids))
    setattr(tactics_bonus, counter_name, getattr(tactics_bonus, counter_name) - len(wanted_ids))
    own_public_data.ActiveTacticsBonuses = tactics.EffectsBonuses  # Everybody sees how many effects are left.
    effects = [AllianceTacticsEffect(TypeId=kind, TournamentPrototypeId=tactics_bonus.TournamentPrototypeId,
                                     ApplierAllianceId=alliance.AllianceId, FromTime=now,
                                     ToTime=tactics_bonus.ExpirationDate)
               for kind in wanted_ids]
    target_alliance.ActiveTacticsEffects = [*active_tactics(game, target_alliance.ActiveTacticsEffects), *effects]
    target_alliance.Revision += 1
    if is_for_own_alliance:
        # The client reads the effects on the player's own alliance from here, and those on others from the public data.
        tactics.ActiveEffects = [*active_tactics(game, tactics.ActiveEffects), *effects]


def use_up_protection(target: AllianceNote, tournament_id: int, count: int) -> None:
    """An alliance can win protection in a tournament, which limits the debuffs that others can use against it. Counts
    new debuffs towards this limit. Refuses the request if there would be too many."""
    protection = target.ActiveTacticsBonuses.find(TournamentPrototypeId=tournament_id)
    if protection is not None and protection.MaxDebuffsNumber is not None:
        if protection.MaxDebuffsNumber < count:
            raise Refusal(OBJECT_NOT_FOUND, "The alliance is protected from further debuffs")
        protection.MaxDebuffsNumber -= count


@refreshing_action("AllianceAchievement.ApplyBonus", int)
def take_achievement_bonus(game: Game, type_id: int) -> None:
    """Gives the player skill points and troops for an achievement of the alliance. Each level of the achievement brings
    such a bonus to the members who have helped to reach it. If several bonuses are waiting, the player gets the one of
    the lowest level. New members on trial (trainees) can't take it yet."""
    membership, rules = game.data.AllianceData, game.configuration.data.AllianceData
    achievement = game.data.StatsData.AllianceAchievementsExtended.find(TypeId=type_id)
    kind = rules.AchievementTypes.find(TypeId=type_id)
    if achievement is None or kind is None or membership.AllianceId is None:
        raise Refusal(CANNOT_TAKE_BONUS, "Cannot get bonus")
    if (membership.TrialFinishExpectedDate or 0) > game.now:
        raise Refusal(TRIAL_PERIOD, "User should be in alliance for more then X days")
    earned_levels = [level for level, progress in achievement.LevelsInfo.items() if progress.BonusState == EARNED]
    if earned_levels:
        level = min(earned_levels)
        progress = achievement.LevelsInfo.get(level)
        progress.BonusState = TAKEN
        progress.AppliedBonusAllianceId = membership.AllianceId
        bonus = kind.LevelInfos[level - 1].BonusInfo
        add_skill_points(game, bonus.BonusUserSkillPoints)
        add_to(game.data.TroopsData.Troops, counts_of(bonus.BonusUserTroops))


@alliance_action("Tournament.ReturnAllianceFlagToOwner", ReturnFlagInput)
def return_flag(game: Game, alliance: Alliance, sent: ReturnFlagInput) -> None:
    """Returns a captured flag to its owner's city. Any member can do this until the tournament ends. Afterwards, the
    ranking has to stay as it is, because the rewards have been given."""
    if not fights_for_flags(game):
        raise Refusal(OBJECT_NOT_FOUND, "The tournament is over")
    own_city = location_note(game, target_id(sent.OwnCityId))
    owner_city = location_note(game, target_id(sent.FlagOwnerCityId))
    flags = list(own_city.CityInfo.TournamentFlags) if own_city and own_city.CityInfo else []
    flag = next((each for each in flags
                 if each.OwnerCityId == sent.FlagOwnerCityId and each.TournamentId == sent.TournamentId), None)
    if flag is None or owner_city is None:
        raise Refusal(OBJECT_NOT_FOUND, "The city has no such flag")
    set_flags(game, own_city, [each for each in flags if each is not flag])
    set_flags(game, owner_city, [*owner_city.CityInfo.TournamentFlags, flag])
