#pragma once

#include "screens/controls/InputControls.h"
#include "screens/generals/GeneralCardContext.h"
#include "screens/market/MarketFormContext.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

/// A page of the generals' centre. It lists the player's generals. Derived classes decide which generals are available
/// on the page and what a tap does.
class GeneralsPage : public RefreshableContext {
    VANTREL_OBJECT(GeneralsPage)
    /// Available generals come first.
    Child<ContextList<GeneralItemContext>> Generals;
    Child<DropDownContext> DropDownMenu;
    BoolProperty IsEmptyAvailableGenerals;
    StringProperty EmptyCollectionMessage;
    /// The number of free places for generals.
    IntProperty FreePlaces;
    BoolProperty CanExtend;
    Child<ResourcesContext> ExtensionPrice;
    Child<GeneralItemContext> SelectedGeneral;
    /// Makes the list scroll to the top after the player has selected another general.
    TriggerProperty ResetVloc;

    virtual void ClearState();
    /// If `isSet` is true, the list starts with the generals who can be improved on this page now. A step of the
    /// tutorial uses this.
    void SetImprovableFirst(bool isSet);
    /// Opens a screen with all types of generals, including those that the player doesn't have yet.
    void OnCollectionClick();
    void OnRecruit();
    void OnExtend() { GeneralsHelper::ShowUnlockGeneralSlotsPopup(); }

protected:
    using General = Ref<UserGeneralInfo>;
    using GeneralList = List<General>;
    using Improving = GeneralImprovingParam;

    explicit GeneralsPage(const char* emptyKey = "", Improving improving = {})
        : _improving(improving), _emptyKey(emptyKey) {}

    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

    virtual bool IsOffered(const UserReadGuard&, const UserGeneralInfo&) const { return true; }
    /// Returns the key of the message for a tap on a general who isn't available on this page.
    virtual const char* WhyNotOffered() const { return ""; }
    /// Returns the generals who come first in the list with every sort order. For example, the
    /// page for active generals returns those who are active now.
    virtual GeneralList FindPinned(const UserReadGuard& user, const GeneralList& offered) const;
    virtual GeneralSelectionType GetHighlight(const UserReadGuard& user, int64_t generalId) const;
    /// Returns false if the selected general no longer fits this page. The selection is then cleared.
    virtual bool IsValid(const UserReadGuard& user, const UserGeneralInfo& selected) const;
    virtual void ShowSelected(const UserReadGuard& user, const General& selected);
    virtual void OnSelectGeneral(int64_t generalId) = 0;

    void Select(int64_t generalId);
    General FindSelected(const UserReadGuard& user) const;

    std::optional<int64_t> _selected;
    bool _areImprovableFirst = false;

    const Improving _improving;

private:
    /// Fills the list with all generals. The player can select those in `offered` on this page, so they come before the
    /// others.
    void ShowCards(const UserReadGuard& user, const GeneralList& all, const GeneralList& offered);
    void ShowExtension(const UserReadGuard& user, int32_t generalsCount);
    void OnOrderChange();

    const char* const _emptyKey;
};

/// The page with information about the generals. One general is always selected and shown in detail. If this general
/// isn't available, a second tap explains why and offers a solution, for example to speed up the way home.
class GeneralsInfoPage : public GeneralsPage {
    VANTREL_OBJECT(GeneralsInfoPage)
    GeneralsInfoPage() : GeneralsPage("forms-generalsCenter-info-emptyList") {}

protected:
    void Refresh(const UserReadGuard& user) override;
    bool IsValid(const UserReadGuard&, const UserGeneralInfo&) const override { return true; }
    void OnSelectGeneral(int64_t generalId) override;
};

/// The page where the player improves skills with an item. The item depends on the general's rarity.
class GeneralsSkillsPage : public GeneralsPage {
    VANTREL_OBJECT(GeneralsSkillsPage)
    GeneralsSkillsPage() : GeneralsPage("forms-generalsCenter-info-emptyList", GeneralImprovingParam::Skills) {}

    Child<MarketOfferContext> SkillImprovementItem;
    BoolProperty HasItem;  // true if `SkillImprovementItem` is shown, even if the player doesn't own this item

protected:
    void Subscribe(const UserReadGuard& user) override;
    GeneralList FindPinned(const UserReadGuard& user, const GeneralList& offered) const override;
    void ShowSelected(const UserReadGuard& user, const General& selected) override;
    void OnSelectGeneral(int64_t generalId) override;

private:
    void Improve(int64_t generalId, BlackMarketItemId itemId);
};

/// A page where the player improves a general by using up others.
class GeneralsSacrificePage : public GeneralsPage {
    VANTREL_OBJECT(GeneralsSacrificePage)
    Child<GeneralItemContext> GeneralAfterImprove;
    BoolProperty HasPreview;
    /// The number of generals selected to be used up, and the highest possible number, for example "1/3".
    StringProperty Victims;
    BoolProperty CanImprove;
    StringProperty ImproveText;
    Child<ResourcesContext> RequiredResources;

    void ClearState() override;
    virtual void OnImprove() = 0;

protected:
    GeneralsSacrificePage(const char* emptyKey, Improving improving, const char* improveKey)
        : GeneralsPage(emptyKey, improving), _improveKey(improveKey) {}
    GeneralsSacrificePage() = default;

    GeneralSelectionType GetHighlight(const UserReadGuard& user, int64_t generalId) const override;
    void Refresh(const UserReadGuard& user) override;
    void ShowSelected(const UserReadGuard& user, const General& selected) override;
    void OnSelectGeneral(int64_t generalId) override;

    virtual int32_t MaxVictims(const UserGeneralInfo& selected) const = 0;
    /// The page shows how the selected general will look after the improvement. `general` is a copy of the selected
    /// general. Improves this copy.
    virtual void Preview(const UserReadGuard& user, UserGeneralInfo& general) const = 0;
    virtual Ref<Resources> PriceOf(const UserReadGuard&) const { return nullptr; }
    virtual void SelectVictim(int64_t generalId);

    List<int64_t> _victims = List<int64_t>::New();

private:
    const char* const _improveKey = "";
};

/// Awakens the selected general, which increases the highest possible level. This uses up another general of the same
/// type and rarity.
class GeneralsAwakePage : public GeneralsSacrificePage {
    VANTREL_OBJECT(GeneralsAwakePage)
    GeneralsAwakePage()
        : GeneralsSacrificePage("forms-generalsCenter-awaking-emptyList", GeneralImprovingParam::AwakeningLevel,
                                "forms-generalsCenter-awake") {}

    void OnImprove() override;

protected:
    bool IsOffered(const UserReadGuard& user, const UserGeneralInfo& general) const override;
    const char* WhyNotOffered() const override { return "forms-generalsCenter-awake-noTwin"; }
    GeneralList FindPinned(const UserReadGuard& user, const GeneralList& offered) const override;
    bool IsValid(const UserReadGuard& user, const UserGeneralInfo& selected) const override;
    int32_t MaxVictims(const UserGeneralInfo&) const override { return 1; }
    void Preview(const UserReadGuard& user, UserGeneralInfo& general) const override;
};

/// Improves the selected general by using up others. Below the highest level, the general gets their experience. At the
/// highest level, the general gets another star, and the others must have the same rank.
class GeneralsCraftPage : public GeneralsSacrificePage {
    VANTREL_OBJECT(GeneralsCraftPage)
    GeneralsCraftPage()
        : GeneralsSacrificePage("forms-generalsCenter-craft-emptyList", GeneralImprovingParam::LevelAndRank,
                                "forms-generalsCenter-improve") {}

    void OnImprove() override;

protected:
    void RefreshOnNormalized(const UserReadGuard& user) override;
    bool IsOffered(const UserReadGuard& user, const UserGeneralInfo& general) const override;
    const char* WhyNotOffered() const override { return "forms-generalsCenter-craft-notEnoughGeneralsForRankImprove"; }
    GeneralList FindPinned(const UserReadGuard& user, const GeneralList& offered) const override;
    int32_t MaxVictims(const UserGeneralInfo& selected) const override;
    void Preview(const UserReadGuard& user, UserGeneralInfo& general) const override;
    Ref<Resources> PriceOf(const UserReadGuard& user) const override;
    void SelectVictim(int64_t generalId) override;
};

/// The page where the player selects the generals who are active in the base. Active generals are first in the list.
class GeneralsSectorPage : public GeneralsPage {
    VANTREL_OBJECT(GeneralsSectorPage)
    GeneralsSectorPage() : GeneralsPage("forms-activeGenerals-emptyList") {}

    /// The number of active generals, and the highest possible number, for example "2/3".
    StringProperty ActivePlaces;

protected:
    void Refresh(const UserReadGuard& user) override;
    bool IsOffered(const UserReadGuard& user, const UserGeneralInfo& general) const override;
    const char* WhyNotOffered() const override { return "forms-generalsCenter-sector-noUse"; }
    GeneralList FindPinned(const UserReadGuard& user, const GeneralList& offered) const override;
    GeneralSelectionType GetHighlight(const UserReadGuard& user, int64_t generalId) const override;
    void OnSelectGeneral(int64_t generalId) override;

private:
    void Activate(int64_t generalId);
};

/// The tab with the pages for information, skills and awakening.
class GeneralsCollectionTabContext : public Context {
    VANTREL_OBJECT(GeneralsCollectionTabContext)
    Child<GeneralsInfoPage> Info;
    Child<GeneralsSkillsPage> Skills;
    Child<GeneralsAwakePage> Awake;
    Child<TabsContext> Tabs{std::initializer_list<Ref<Context>>{Info, Skills, Awake}};

protected:
    void SetUp() override;

private:
    void OnTabIndexChange();
};

}
