#pragma once

#include "screens/forms/AllianceStates.h"
#include "screens/tournaments/TournamentContext.h"
#include "screens/tournaments/TournamentFlagsTabContext.h"

namespace vantrel {

class AllianceTacticsEffectType;

/// An effect that an alliance may win, at its largest.
class AllianceEffectItemContext : public SimpleContext {
    VANTREL_OBJECT(AllianceEffectItemContext)
    StringProperty Name, Value;
    void Set(const Ref<const AllianceTacticsEffectType>& type);
};

/// The alliance's own flag, and what it brings at home.
class AllianceFlagRequirmentContext : public SimpleContext {
    VANTREL_OBJECT(AllianceFlagRequirmentContext)
public:
    StringProperty Kind, BonusPercentText;
    /// More effects at the end.
    IntProperty DefenseItemAmount;
    BoolProperty IsFlagPresentInCastle;
    /// The player wants to see where it is.
    Notice<> OnShowFlag;

    void Set(const UserReadGuard& user, const TournamentInfo& tournament);
    void OnClick();
};

/// How alliances win flags, and what these bring.
class FlagsTournamentInfoContext : public TournamentTabContext {
    VANTREL_OBJECT(FlagsTournamentInfoContext)
public:
    StringProperty TournamentTitle, GeneralInfoText;
    /// Of the player's own points, for a share in what his alliance wins; "" when he needs no more.
    StringProperty NeededPoints;
    BoolProperty IsCompleted;
    Child<CountdownTimerContext> Duration;
    Child<TournamentRequirmentItemContext> FlagCollectionRequirment;
    Child<AllianceFlagRequirmentContext> AllianceFlagRequirment;
    Child<ContextList<TournamentRatingsTrophyGroupContext>> RatingRewards;
    Child<ContextList<AllianceEffectItemContext>> Effects;
    /// Up to which places alliances win effects, and protection from those of others.
    StringProperty EffectPlacesText;
    Child<ContextList<FlagPointsWeightItemContext>> FlagPoints;
    Child<TournamentCompletedInfoContext> CompletedInfo;
    /// The player wants to see those of others, or where his alliance's own is.
    Notice<TournamentFlagsTab> OnOpenFlagsTab;

    FlagsTournamentInfoContext() { AllianceFlagRequirment->OnShowFlag.Subscribe(_onShowOwn); }

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Show(const UserReadGuard& user, const TournamentInfo& tournament) override;

private:
    void OnShowOwn() { OnOpenFlagsTab.Raise(TournamentFlagsTab::CurrentAllianceFlag); }
    const Action<> _onShowOwn{this, &FlagsTournamentInfoContext::OnShowOwn};
};

/// A tournament in which alliances take the flags out of each other's cities.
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
