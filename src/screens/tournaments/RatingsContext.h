#pragma once

#include "screens/alliance/AllianceListContexts.h"
#include "screens/forms/TournamentStates.h"
#include "screens/login/ShareStoryContext.h"
#include "screens/tournaments/RatingItems.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/GrowingList.h"

namespace vantrel {

enum class RatingType : int64_t;

/// This week, the last one, or all time.
class RatingsDropDownContext : public DropDownContext {
    VANTREL_OBJECT(RatingsDropDownContext)
    void SetPeriod(RatingPeriod period);
    RatingPeriod SelectedPeriod() const;
};

/// The best players. The list grows as the player scrolls.
class PersonalRatingContext : public SimpleContext {
    VANTREL_OBJECT(PersonalRatingContext)
public:
    Child<DropDownContext> RatingTypeDropDownItems;
    Child<RatingsDropDownContext> RatingPeriodDropDownItems;
    Child<ContextList<RatingItemContext>> RatingItems;
    BoolProperty ShowOverlay, NoRatingsMessage;
    TriggerProperty ResetVloc;
    IntProperty LastScrollPosition;

    PersonalRatingContext();
    /// From the beginning.
    void Reload();
    void ShowMyRating();
    void ShowTop() { ResetVloc.Set(); }

private:
    void LoadPage();

    GrowingList<RatingItemParameters> _items{ShowOverlay};
    const Action<> _reload{this, &PersonalRatingContext::Reload};
    const Action<> _loadPage{this, &PersonalRatingContext::LoadPage};
};

/// The best players and alliances.
class RatingsContext : public FormContextBase {
    VANTREL_OBJECT(RatingsContext)
public:
    Child<TabsContext> Tabs;

    RatingsContext();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    Child<PersonalRatingContext> _players;
    Child<AlliancesDataContext> _alliances{true};
    bool _hasAlliance = false;
};

/// How a player stands in each of the ratings.
class OwnRatingContext : public FormContext<OwnRatingState> {
    VANTREL_OBJECT(OwnRatingContext)
public:
    Child<RatingsDropDownContext> RatingPeriodDropDownItems;
    Child<UserNoteContext> UserNote;
    Child<ContextList<OwnRatingItemContext>> OwnRatingItems;
    /// Of a place among the best of last week.
    Child<ShareStoryContext> Sharing;

    OwnRatingContext() { RatingPeriodDropDownItems->OnItemSelected.Subscribe(_onPeriodChanged); }

protected:
    void Initialize(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void OnPeriodChanged();
    const Action<> _onPeriodChanged{this, &OwnRatingContext::OnPeriodChanged};
};

}
