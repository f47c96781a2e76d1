#pragma once

#include "screens/controls/InputControls.h"
#include "screens/forms/FeatureStates.h"
#include "screens/generals/GeneralCardContext.h"
#include "screens/market/MarketFormContext.h"
#include "viewmodel/FormContext.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

class UserMonster;

/// The player's generals, to do something with the one he chooses. What that is depends on the category: to look at him, to
/// improve his skills, to awaken him with his like, to feed others to him, or to let him work in the sector.
class GeneralCollectionContext : public RefreshableContext {
    VANTREL_OBJECT(GeneralCollectionContext)
    explicit GeneralCollectionContext(List<GeneralCenterCategory> pages);
    GeneralCollectionContext() = default;

    /// Among the categories of its tab.
    IntProperty PageIndex;
    Child<ContextList<GeneralItemContext>> Generals;
    Child<DropDownContext> DropDownMenu;
    BoolProperty IsEmptyAvailableGenerals;
    /// How many more there is room for.
    IntProperty FreePlaces;
    /// Of those who work in the base, of how many can: "2/3".
    StringProperty ActivePlaces;
    BoolProperty CanExtend;

    Child<GeneralItemContext> SelectedGeneral;
    /// What he would become.
    Child<GeneralItemContext> GeneralAfterImprove;
    BoolProperty HasPreview;
    BoolProperty CanImprove;
    StringProperty ImproveText;
    Child<ResourcesContext> RequiredResources;
    /// The item for his skills.
    Child<MarketOfferContext> SkillImprovementItem;
    BoolProperty HasItem;

    GeneralCenterCategory Category() const { return _pages[PageIndex.Value()]; }
    void SetCategory(GeneralCenterCategory category);
    void ClearState();

    void OnImprove();
    /// Shows which generals there are.
    void OnCollectionClick();
    void OnExtend() { GeneralsHelper::ShowUnlockGeneralSlotsPopup(); }

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    using General = Ref<UserGeneralInfo>;

    GeneralImprovingParam Improving() const;
    int32_t MaxVictims(const UserReadGuard& user) const;
    /// Forgets choices that are none any more.
    void Validate(const UserReadGuard& user);
    bool IsOffered(const UserReadGuard& user, const UserGeneralInfo& general) const;
    GeneralSelectionType MarkOf(const UserReadGuard& user, int64_t generalId) const;
    void ShowSelected(const UserReadGuard& user);
    General Preview(const UserReadGuard& user, const UserGeneralInfo& general) const;

    void OnSelectGeneral(int64_t generalId);
    void SelectVictim(int64_t generalId);
    void Activate(int64_t generalId);
    void Awaken();
    void Craft();
    void ImproveSkill(int64_t generalId, BlackMarketItemId itemId);

    const List<GeneralCenterCategory> _pages;
    std::optional<int64_t> _selected;
    List<int64_t> _victims = List<int64_t>::New();
};

/// Items for generals, and those that bring new ones.
class SummonTabContext : public RefreshableContext {
    VANTREL_OBJECT(SummonTabContext)
    Child<ContextList<MarketOfferContext>> Items;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

class MonsterLocationContext : public SimpleContext {
    VANTREL_OBJECT(MonsterLocationContext)
    StringProperty Name;
    IntProperty Level, HpLeft, HpMax, HitPrice;

    void Set(const Ref<UserMonster>& monster);
    void OnSendGeneral() { GeneralsHelper::SendGeneralOnMonster(_id, false); }

private:
    int64_t _id = 0;
};

/// Generals learn more for a while.
class GeneralsXPBoostContext : public RefreshableContext {
    VANTREL_OBJECT(GeneralsXPBoostContext)
    /// In percent; 0 without one.
    DoubleProperty GeneralXpBooct;
    StringProperty BoostEffectDuration;

    void OnGetBonusClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

/// Monsters that generals can fight, for energy that comes back.
class MonsterTabContext : public RefreshableContext {
    VANTREL_OBJECT(MonsterTabContext)
    Child<ContextList<MonsterLocationContext>> Items;
    IntProperty CurrentEnergyPoints, MaxEnergyPoints;
    Child<ResourcesContext> EnergyRefillPrice;
    BoolProperty IsEnergyFull;
    StringProperty NextEnergyPointTime;
    Child<GeneralsXPBoostContext> XpBoost;

    void OnRefill();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
};

/// `FormType::GeneralsCenterForm`
class GeneralsCenterContext : public FormContext<GeneralsCenterState> {
    VANTREL_OBJECT(GeneralsCenterContext)
    using Pages = List<GeneralCenterCategory>;
    Child<GeneralCollectionContext> Collection{Pages{GeneralCenterCategory::Info, GeneralCenterCategory::Skill, GeneralCenterCategory::Awake}};
    Child<GeneralCollectionContext> Craft{Pages{GeneralCenterCategory::Craft}};
    Child<SummonTabContext> Summon;
    Child<GeneralCollectionContext> Dislocations{Pages{GeneralCenterCategory::Dislocation}};
    Child<MonsterTabContext> Monsters;
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Collection, Craft, Summon, Dislocations, Monsters}};
    BoolProperty ShowMonsterTab;

    /// Shows the topazes that the bank sells, once a day.
    void Close() override;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    Ref<GeneralsCenterState> _shown;
};

}
