#pragma once

#include "screens/forms/AllianceStates.h"
#include "screens/tournaments/TournamentContext.h"
#include "screens/tournaments/TournamentFlagsTabContext.h"

namespace vantrel {

class AllianceTacticsEffectType;

/// A row for a buff or debuff that alliances can win in the tournament. `Value` is its greatest possible strength.
class AllianceEffectItemContext : public Context {
    VANTREL_OBJECT(AllianceEffectItemContext)
    StringProperty Name, Value;
    void Set(const Ref<const AllianceTacticsEffectType>& type);
};

/// Shows whether the alliance still has its own flag, which other alliances can take. An alliance that keeps its flag
/// gets more points and extra effects.
class AllianceFlagRequirementContext : public Context {
    VANTREL_OBJECT(AllianceFlagRequirementContext)
public:
    StringProperty Kind, BonusPercentText;
    /// The number of extra buffs that the alliance gets if it has its own flag at the end of the tournament.
    IntProperty ExtraBuffCount;
    BoolProperty IsFlagPresentInCastle;
    /// Raised when the player taps the row while another alliance holds the flag.
    Notice<> OnShowFlag;

    void Set(const UserReadGuard& user, const TournamentInfo& tournament);
    void OnClick();
};

/// The tab that explains how alliances win flags and which rewards they get.
class FlagsTournamentInfoContext : public TournamentTabContext {
    VANTREL_OBJECT(FlagsTournamentInfoContext)
public:
    StringProperty GeneralInfoText;
    /// The points that the player still needs for a share of the alliance's rewards. "" if the player has enough.
    StringProperty NeededPoints;
    BoolProperty IsCompleted;
    Child<CountdownTimerContext> Duration;
    Child<TournamentRequirementItemContext> FlagCollectionRequirement;
    Child<AllianceFlagRequirementContext> AllianceFlagRequirement;
    Child<ContextList<TournamentRatingsTrophyGroupContext>> RatingRewards;
    Child<ContextList<AllianceEffectItemContext>> Effects;
    /// Says how many of the best alliances win buffs and debuffs, and how many are protected from debuffs.
    StringProperty EffectPlacesText;
    Child<ContextList<FlagPointsWeightItemContext>> FlagPoints;
    Child<TournamentCompletedInfoContext> CompletedInfo;
    /// Raised when the player taps a row that leads to the tab with the flags. The argument selects a part of this tab:
    /// the flags of other alliances, or the flag of the player's alliance.
    Notice<TournamentFlagsTab> OnOpenFlagsTab;

    FlagsTournamentInfoContext() { AllianceFlagRequirement->OnShowFlag.Subscribe(_onShowOwn); }

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Show(const UserReadGuard& user, const TournamentInfo& tournament) override;

private:
    void ShowRewards(const UserReadGuard& user, const Ref<const BonusScale>& prizes);
    void OnShowOwn() { OnOpenFlagsTab.Raise(TournamentFlagsTab::CurrentAllianceFlag); }
    const Action<> _onShowOwn{this, &FlagsTournamentInfoContext::OnShowOwn};
};

/// The screen of a tournament in which alliances take flags from each other's cities.
class FlagsTournamentContext : public FormContext<FlagsTournamentState> {
    VANTREL_OBJECT(FlagsTournamentContext)
public:
    Child<TabsContext> Tabs;

    FlagsTournamentContext();

protected:
    void Refresh(const UserReadGuard& user) override;

private:
    Child<FlagsTournamentInfoContext> _info;
    Child<TournamentFlagsTabContext> _flags;
    Child<TournamentAllianceRatingsContext> _rating;
    void OnTabChanged() { CurrentState->TabToOpen = FlagsTournamentTab{Tabs->Index()}; }
    const Action<> _onTabChanged{this, &FlagsTournamentContext::OnTabChanged};
    void OnFlagsTabChanged() { CurrentState->FlagsTabToOpen = TournamentFlagsTab{_flags->TabIndex.Value()}; }
    const Action<> _onFlagsTabChanged{this, &FlagsTournamentContext::OnFlagsTabChanged};
    void OnOpenFlags(TournamentFlagsTab tab);
    const Action<TournamentFlagsTab> _onOpenFlags{this, &FlagsTournamentContext::OnOpenFlags};
};

}
