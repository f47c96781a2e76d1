#pragma once

#include "screens/alliance/AllianceListContexts.h"
#include "screens/forms/TournamentStates.h"
#include "screens/login/ShareStoryContext.h"
#include "screens/tournaments/RatingItems.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/containers/GrowingList.h"

namespace vantrel {

enum class RatingType : int64_t;

/// A drop-down list with the periods of a ranking: this week, last week and all time.
class RatingsDropDownContext : public DropDownContext {
    VANTREL_OBJECT(RatingsDropDownContext)
    void SetPeriod(RatingPeriod period);
    RatingPeriod SelectedPeriod() const;
};

/// The tab with the ranking of players. More rows are loaded when the player scrolls.
class PersonalRatingContext : public Context {
    VANTREL_OBJECT(PersonalRatingContext)
public:
    Child<DropDownContext> RatingTypeDropDownItems;
    Child<RatingsDropDownContext> RatingPeriodDropDownItems;
    Child<ContextList<RatingItemContext>> RatingItems;
    BoolProperty ShowOverlay, NoRatingsMessage;
    TriggerProperty ResetVloc;
    IntProperty LastScrollPosition;

    PersonalRatingContext();
    /// Clears the list and loads the first page again.
    void Reload();
    void ShowMyRating();
    void ShowTop() { ResetVloc.Set(); }

private:
    void LoadPage();

    GrowingList<RatingItemParameters> _items{ShowOverlay};
    const Action<> _reload{this, &PersonalRatingContext::Reload};
    const Action<> _loadPage{this, &PersonalRatingContext::LoadPage};
};

/// The screen with the rankings of players and alliances.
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
    Child<AlliancesDataContext> _alliances{AlliancesDataContext::Screen::Rankings};
    bool _hasAlliance = false;
};

/// The screen with one player's rank in each ranking.
class OwnRatingContext : public FormContext<OwnRatingState> {
    VANTREL_OBJECT(OwnRatingContext)
public:
    Child<RatingsDropDownContext> RatingPeriodDropDownItems;
    Child<UserNoteContext> UserNote;
    Child<ContextList<OwnRatingItemContext>> OwnRatingItems;
    /// A button that publishes the player's success on Facebook. It is visible if the player was among the best three
    /// of a ranking last week.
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
