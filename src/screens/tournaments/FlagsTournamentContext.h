#pragma once

#include "screens/forms/AllianceStates.h"
#include "screens/tournaments/TournamentContext.h"
#include "screens/tournaments/TournamentFlagsTabContext.h"

namespace vantrel {

class AllianceTacticsEffectType;

/// A row for an effect that an alliance can win, with its greatest possible value.
class AllianceEffectItemContext : public SimpleContext {
    VANTREL_OBJECT(AllianceEffectItemContext)
    StringProperty Name, Value;
    void Set(const Ref<const AllianceTacticsEffectType>& type);
};

/// Shows the alliance's own flag and the bonus for keeping it.
class AllianceFlagRequirmentContext : public SimpleContext {
    VANTREL_OBJECT(AllianceFlagRequirmentContext)
public:
    StringProperty Kind, BonusPercentText;
    /// The number of extra effects that the alliance gets for keeping its own flag until the end of the tournament.
    IntProperty DefenseItemAmount;
    BoolProperty IsFlagPresentInCastle;
    /// Raised when the player wants to see where the flag is.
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
    Child<TournamentRequirmentItemContext> FlagCollectionRequirment;
    Child<AllianceFlagRequirmentContext> AllianceFlagRequirment;
    Child<ContextList<TournamentRatingsTrophyGroupContext>> RatingRewards;
    Child<ContextList<AllianceEffectItemContext>> Effects;
    /// Explains which ranks bring effects and which bring protection.
    StringProperty EffectPlacesText;
    Child<ContextList<FlagPointsWeightItemContext>> FlagPoints;
    Child<TournamentCompletedInfoContext> CompletedInfo;
    /// Raised when the player wants to see the flags of other alliances or the place of their alliance's flag.
    Notice<TournamentFlagsTab> OnOpenFlagsTab;

    FlagsTournamentInfoContext() { AllianceFlagRequirment->OnShowFlag.Subscribe(_onShowOwn); }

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
