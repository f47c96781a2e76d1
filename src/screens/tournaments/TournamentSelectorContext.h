/*
 * Declares the screen that lists the current events, the teaser screen of a tournament that hasn't
 * started, and the paragraph item used by that teaser. The selector takes no state of its own and
 * keeps a separate child list for each kind of event, while the teaser is opened with a
 * `TournamentTeaserState`. Both follow the same cycle, in which `Subscribe` chooses the events to
 * listen to and `Refresh` fills the properties.
 */
#pragma once

#include "screens/forms/TournamentStates.h"
#include "screens/quests/QuestItemContext.h"
#include "screens/tournaments/EventItems.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

/// The screen with all current events. It closes when there are none.
class TournamentSelectorContext : public FormContextBase {
    VANTREL_OBJECT(TournamentSelectorContext)
public:
    // A `ContextList` holds items of one type, so a kind of event with its own item type needs its
    // own list here.
    Child<ContextList<GiftItemContext>> Gifts;
    Child<ContextList<PromoGiftItemContext>> PromoGifts;
    Child<ContextList<GlobalEventTournamentItemContext>> Tournaments;
    Child<ContextList<GlobalEventAllianceMissionItemContext>> AllianceMissions;
    Child<ContextList<QuestItemContext>> PersonalEvents;
    Child<ContextList<GlobalEventGeneralsItemContext>> GeneralsEvents;
    Child<ContextList<GlobalEventPvEGeneralsItemContext>> PvEGenerals;
    Child<ContextList<GlobalEventRobberyGeneralsItemContext>> RobberyGenerals;
    Child<ContextList<GlobalEventDiscountItemContext>> Discounts;
    Child<ContextList<GlobalEventQuestTeaserItemContext>> QuestTeasers;
    Child<ContextList<BlueLightItemContext>> BlueLight;

protected:
    void Initialize(const UserReadGuard& user) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    Ref<CloseQuestContext> _claims;
};

/// A paragraph in the description of an event that hasn't begun yet.
class TeaserDescriptionItemContext : public Context {
    VANTREL_OBJECT(TeaserDescriptionItemContext)
    StringProperty Text;
    void Set(const String& text) { Text.Set(text); }
};

/// The screen of a tournament that hasn't started yet. It closes when the tournament starts.
class TournamentTeaserContext : public FormContext<TournamentTeaserState> {
    VANTREL_OBJECT(TournamentTeaserContext)
    StringProperty Time, Title, Description;
    Child<ContextList<TeaserDescriptionItemContext>> DescriptionList;

protected:
    // `RefreshOnNormalized` depends on this subscription. It's the only one made here, so without
    // it an open teaser would get no regular updates.
    void Subscribe(const UserReadGuard& user) override { Subscriber.EnableOnNormalized(user); }
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void DescribeMassacre();
    void DescribeFlags();
};

}
