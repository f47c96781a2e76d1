#pragma once

#include "screens/forms/FeatureStates.h"
#include "screens/generals/GeneralsPages.h"
#include "screens/generals/MonsterTabContext.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

/// A group of similar items for generals.
class SummonGroupContext : public Context {
    VANTREL_OBJECT(SummonGroupContext)
    struct State {
        const char* Title;
        List<MarketOffer> Offers;
    };
    StringProperty Title;
    Child<ContextList<MarketOfferContext>> Items;

    void Set(const UserReadGuard& user, const State& state);
};

/// The tab with items that bring new generals or improve existing ones.
class SummonTabContext : public RefreshableContext {
    VANTREL_OBJECT(SummonTabContext)
    Child<ContextList<SummonGroupContext>> Groups;
    BoolProperty IsHelpShown;

    void OnHelpClick() { IsHelpShown.Set(!IsHelpShown); }

protected:
    void OnEnabled() override { IsHelpShown.Set(false); }
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
};

/// The screen where the player manages their generals, `FormType::GeneralsCenterForm`.
class GeneralsCenterContext : public FormContext<GeneralsCenterState> {
    VANTREL_OBJECT(GeneralsCenterContext)
    Child<GeneralsCollectionTabContext> Collection;
    Child<GeneralsCraftPage> Craft;
    Child<SummonTabContext> Summon;
    Child<GeneralsSectorPage> Dislocations;
    Child<MonsterTabContext> Monsters;
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Collection, Craft, Summon, Dislocations, Monsters}};
    BoolProperty ShowMonsterTab;

    /// Closes the screen. When this happens for the first time on a day, also opens the shop's offers of topazes. The
    /// player needs topazes to revive generals, for example.
    void Close() override;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    Ref<GeneralsCenterState> _lastRequest;
};

}
