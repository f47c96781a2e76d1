#pragma once

#include "screens/controls/InputControls.h"
#include "screens/generals/GeneralCardContext.h"
#include "screens/market/MarketFormContext.h"
#include "viewmodel/TabsContext.h"

namespace vantrel {

/// A page of the generals' centre: the player's generals, to do something with those whom he taps. Whom it offers and
/// what a tap does, each page tells.
class GeneralsPage : public RefreshableContext {
    VANTREL_OBJECT(GeneralsPage)
    /// Those whom it offers, then the others.
    Child<ContextList<GeneralItemContext>> Generals;
    Child<DropDownContext> DropDownMenu;
    BoolProperty IsEmptyAvailableGenerals;
    StringProperty EmptyCollectionMessage;
    /// How many more there is room for.
    IntProperty FreePlaces;
    BoolProperty CanExtend;
    Child<ResourcesContext> ExtensionPrice;
    Child<GeneralItemContext> SelectedGeneral;
    /// Another one was chosen: he is shown at the top.
    TriggerProperty ResetVloc;

    /// Forgets whom the player has chosen.
    virtual void ClearState();
    /// Those first who can be used at once, as lessons need it.
    void SetUsableFirst(bool isSet);
    /// Shows which generals there are.
    void OnCollectionClick();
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
    /// What a tap on one who isn't offered tells.
    virtual const char* WhyNotOffered() const { return ""; }
    /// Who comes before the others, in whatever order the player has chosen.
    virtual GeneralList FindFirst(const UserReadGuard& user, const GeneralList& offered) const;
    virtual GeneralSelectionType MarkOf(const UserReadGuard& user, int64_t generalId) const;
    /// Whether the one whom the player has chosen can stay so.
    virtual bool IsValid(const UserReadGuard& user, const UserGeneralInfo& selected) const;
    virtual void ShowSelected(const UserReadGuard& user, const General& selected);
    virtual void OnSelectGeneral(int64_t generalId) = 0;

    void Select(int64_t generalId);
    General FindSelected(const UserReadGuard& user) const;

    std::optional<int64_t> _selected;
    bool _isUsableFirst = false;

    const Improving _improving;

private:
    void OnOrderChange();

    const char* const _emptyKey;
};

/// To look at them. There is always one whom the player sees in full; another tap on him helps to get him back if he is
/// away.
class GeneralsInfoPage : public GeneralsPage {
    VANTREL_OBJECT(GeneralsInfoPage)
    GeneralsInfoPage() : GeneralsPage("forms-generalsCenter-info-emptyList") {}

protected:
    void Refresh(const UserReadGuard& user) override;
    bool IsValid(const UserReadGuard&, const UserGeneralInfo&) const override { return true; }
    void OnSelectGeneral(int64_t generalId) override;
};

/// To improve their skills with an item for generals as rare as the chosen one.
class GeneralsSkillsPage : public GeneralsPage {
    VANTREL_OBJECT(GeneralsSkillsPage)
    GeneralsSkillsPage() : GeneralsPage("forms-generalsCenter-info-emptyList", GeneralImprovingParam::Skills) {}

    Child<MarketOfferContext> SkillImprovementItem;
    BoolProperty HasItem;

protected:
    void Subscribe(const UserReadGuard& user) override;
    GeneralList FindFirst(const UserReadGuard& user, const GeneralList& offered) const override;
    void ShowSelected(const UserReadGuard& user, const General& selected) override;
    void OnSelectGeneral(int64_t generalId) override;

private:
    void Improve(int64_t generalId, BlackMarketItemId itemId);
};

/// To improve one at the cost of others.
class GeneralsSacrificePage : public GeneralsPage {
    VANTREL_OBJECT(GeneralsSacrificePage)
    /// What he would become.
    Child<GeneralItemContext> GeneralAfterImprove;
    BoolProperty HasPreview;
    /// Of the others, how many are chosen, and how many can be: "1/3".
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

    GeneralSelectionType MarkOf(const UserReadGuard& user, int64_t generalId) const override;
    void Refresh(const UserReadGuard& user) override;
    void ShowSelected(const UserReadGuard& user, const General& selected) override;
    void OnSelectGeneral(int64_t generalId) override;

    virtual int32_t MaxVictims(const UserGeneralInfo& selected) const = 0;
    /// Changes him as he would change.
    virtual void Preview(const UserReadGuard& user, UserGeneralInfo& general) const = 0;
    virtual Ref<Resources> PriceOf(const UserReadGuard&) const { return nullptr; }
    virtual void SelectVictim(int64_t generalId);

    List<int64_t> _victims = List<int64_t>::New();

private:
    const char* const _improveKey = "";
};

/// With his like.
class GeneralsAwakePage : public GeneralsSacrificePage {
    VANTREL_OBJECT(GeneralsAwakePage)
    GeneralsAwakePage()
        : GeneralsSacrificePage("forms-generalsCenter-awaking-emptyList", GeneralImprovingParam::AwakingLevel,
                                "forms-generalsCenter-awake") {}

    void OnImprove() override;

protected:
    bool IsOffered(const UserReadGuard& user, const UserGeneralInfo& general) const override;
    const char* WhyNotOffered() const override { return "forms-generalsCenter-awake-noTwin"; }
    GeneralList FindFirst(const UserReadGuard& user, const GeneralList& offered) const override;
    bool IsValid(const UserReadGuard& user, const UserGeneralInfo& selected) const override;
    int32_t MaxVictims(const UserGeneralInfo&) const override { return 1; }
    void Preview(const UserReadGuard& user, UserGeneralInfo& general) const override;
};

/// By the experience of any others; once he has his highest level, for his next star, by others of his rank.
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
    GeneralList FindFirst(const UserReadGuard& user, const GeneralList& offered) const override;
    int32_t MaxVictims(const UserGeneralInfo& selected) const override;
    void Preview(const UserReadGuard& user, UserGeneralInfo& general) const override;
    Ref<Resources> PriceOf(const UserReadGuard& user) const override;
    void SelectVictim(int64_t generalId) override;
};

/// To let them work in the base. Those who do come first.
class GeneralsSectorPage : public GeneralsPage {
    VANTREL_OBJECT(GeneralsSectorPage)
    GeneralsSectorPage() : GeneralsPage("forms-activeGenerals-emptyList") {}

    /// How many do, of how many can: "2/3".
    StringProperty ActivePlaces;

protected:
    void Refresh(const UserReadGuard& user) override;
    bool IsOffered(const UserReadGuard& user, const UserGeneralInfo& general) const override;
    const char* WhyNotOffered() const override { return "forms-generalsCenter-sector-noUse"; }
    GeneralList FindFirst(const UserReadGuard& user, const GeneralList& offered) const override;
    GeneralSelectionType MarkOf(const UserReadGuard& user, int64_t generalId) const override;
    void OnSelectGeneral(int64_t generalId) override;

private:
    void Activate(int64_t generalId);
};

/// The pages for which the player looks through his collection.
class GeneralsCollectionTabContext : public SimpleContext {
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
