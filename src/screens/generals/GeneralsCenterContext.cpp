#include "screens/generals/GeneralsCenterContext.h"

#include <algorithm>
#include <cmath>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/config/StaticMonsterData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GeneralCommands.h"
#include "model/heroes/GeneralIds.h"
#include "model/heroes/GeneralTypeInfo.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/MonsterCommands.h"
#include "model/heroes/MonsterWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/UserMonstersData.h"
#include "model/map/UnitWrapper.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserPromotionOffer.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestWrapper.h"
#include "net/game/ServerTimeManager.h"
#include "screens/controls/PopupQueue.h"
#include "screens/forms/GeneralsStates.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "screens/purchase/MiniBankHelper.h"
#include "services/settings/SettingsManager.h"
#include "services/text/FormatHelper.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localizer.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(GeneralCollectionContext, RefreshableContext, "Assets.Mobile.ViewModel.Base.Generals.BaseGeneralCollectionContext",
    FIELD(PageIndex), FIELD(Generals), FIELD(DropDownMenu), FIELD(IsEmptyAvailableGenerals), FIELD(FreePlaces), FIELD(ActivePlaces), FIELD(CanExtend),
    FIELD(SelectedGeneral), FIELD(GeneralAfterImprove), FIELD(HasPreview), FIELD(CanImprove), FIELD(ImproveText),
    FIELD(RequiredResources), FIELD(SkillImprovementItem), FIELD(HasItem), METHOD(OnImprove), METHOD(OnCollectionClick), METHOD(OnExtend))
VANTREL_TYPE(SummonTabContext, RefreshableContext, "Assets.Mobile.ViewModel.Base.Generals.SummonTabContext", FIELD(Items))
VANTREL_TYPE(MonsterLocationContext, SimpleContext, "Assets.Mobile.ViewModel.Base.Generals.MonsterLocationContext",
    FIELD(Name), FIELD(Level), FIELD(HpLeft), FIELD(HpMax), FIELD(HitPrice), METHOD(OnSendGeneral))
VANTREL_TYPE(GeneralsXPBoostContext, RefreshableContext, "Assets.Mobile.ViewModel.Base.Generals.GeneralsXPBoostContext",
    FIELD(GeneralXpBooct), FIELD(BoostEffectDuration), METHOD(OnGetBonusClick))
VANTREL_TYPE(MonsterTabContext, RefreshableContext, "Assets.Mobile.ViewModel.Base.Generals.MonsterTabContext",
    FIELD(Items), FIELD(CurrentEnergyPoints), FIELD(MaxEnergyPoints), FIELD(EnergyRefillPrice), FIELD(IsEnergyFull),
    FIELD(NextEnergyPointTime), FIELD(XpBoost), METHOD(OnRefill))
VANTREL_TYPE(GeneralsCenterContext, FormContextBase, "Assets.Mobile.ViewModel.Vantrel.Generals.VantrelGeneralsCenterContext",
    FIELD(ShowMonsterTab), FIELD(Tabs), HIDDEN(Collection), HIDDEN(Craft), HIDDEN(Summon), HIDDEN(Dislocations), HIDDEN(Monsters))

static const StaticGeneralsData& Data() { return *StaticData::Current()->GeneralsData; }
static String Text(const char* key) { return Localizer::Instance()->Localize(key); }

using enum GeneralCenterCategory;
using enum GeneralState;
using Improving = GeneralImprovingParam;

GeneralCollectionContext::GeneralCollectionContext(List<GeneralCenterCategory> pages) : _pages(std::move(pages)) {}

void GeneralCollectionContext::SetCategory(GeneralCenterCategory category) {
    if (const auto page = _pages.IndexOf(category); page >= 0) PageIndex.Set(page);
}

void GeneralCollectionContext::ClearState() {
    _selected.reset();
    _victims.Clear();
    MarkAsDirty();
}

Improving GeneralCollectionContext::Improving() const {
    switch (Category()) {
        case Skill: return vantrel::Improving::Skills;
        case Awake: return vantrel::Improving::AwakingLevel;
        case GeneralCenterCategory::Craft: return vantrel::Improving::LevelAndRank;
        default: return vantrel::Improving::None;
    }
}

void GeneralCollectionContext::Initialize(const UserReadGuard&) {
    DropDownMenu->Set(GeneralsHelper::GetSortOrdersList(), static_cast<int32_t>(GeneralsHelper::GetGeneralsSortOrder()), true);
    DropDownMenu->OnItemSelected.Subscribe([self = Weak<GeneralCollectionContext>(this)] {
        const auto collection = self.Lock();
        if (!collection) return;
        GeneralsHelper::SaveGeneralsSortOrder(GeneralsSortOder{collection->DropDownMenu->Index()});
        collection->MarkAsDirty();
    });
    PageIndex.OnChange.Subscribe({this, &GeneralCollectionContext::ClearState});
}

void GeneralCollectionContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Generals().OnChanged);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
    Subscriber.Enable(user.Units().OnUnitStateChanged);
    Subscriber.EnableOnNormalized(user);
}

/// Those that can be awakened with him.
static bool IsTwin(const UserGeneralInfo& one, const UserGeneralInfo& other) {
    return one.TypeId == other.TypeId && one.Rarity == other.Rarity;
}

bool GeneralCollectionContext::IsOffered(const UserReadGuard& user, const UserGeneralInfo& general) const {
    if (Category() == Dislocation) return Data().GetType(static_cast<int32_t>(general.TypeId))->UsageInfo->SectorUsage != nullptr;
    if (Category() != Awake) return true;
    const auto selected = _selected ? user.Generals().Get(*_selected) : nullptr;
    if (selected) return IsTwin(*selected, general);
    return user.Generals().GeneralsCollection().Any([&](const General& other) { return other->Id != general.Id && IsTwin(*other, general); });
}

int32_t GeneralCollectionContext::MaxVictims(const UserReadGuard& user) const {
    if (Category() == Awake) return 1;
    const auto selected = _selected ? user.Generals().Get(*_selected) : nullptr;
    if (Category() != GeneralCenterCategory::Craft || !selected) return 0;
    const bool isRanking = selected->Level >= GeneralsWrapperReadOnly::GetMaxLevel(*selected);
    return isRanking ? static_cast<int32_t>(selected->Rank) : Data().MaxFeedingVictimsCount;
}

void GeneralCollectionContext::Validate(const UserReadGuard& user) {
    const auto selected = _selected ? user.Generals().Get(*_selected) : nullptr;
    if (_selected && !selected) _selected.reset();
    if (selected && Category() != Info && Category() != Dislocation) {
        const auto state = GeneralsHelper::GetState(user, *selected, Improving());
        if (state != Available && state != AtSector) _selected.reset();
    }
    if (!_selected) _victims.Clear();
    _victims = _victims.Where([&](int64_t id) {
        const auto general = user.Generals().Get(id);
        return general && GeneralsHelper::GetState(user, *general) == Available;
    });
}

GeneralSelectionType GeneralCollectionContext::MarkOf(const UserReadGuard& user, int64_t generalId) const {
    if (Category() == Dislocation) return user.Generals().IsActive(generalId) ? GeneralSelectionType::ImproveOrActivate : GeneralSelectionType::None;
    if (_selected == generalId) return GeneralSelectionType::Simple;
    return _victims.Contains(generalId) ? GeneralSelectionType::Sacrifice : GeneralSelectionType::None;
}

void GeneralCollectionContext::Refresh(const UserReadGuard& user) {
    Validate(user);
    const auto all = user.Generals().GeneralsCollection();
    auto shown = GeneralsHelper::SortGenerals(user, all.Where([&](const General& general) { return IsOffered(user, *general); }),
                                              GeneralsSortOder{DropDownMenu->Index()}, Improving());
    if (Category() == Dislocation) shown = shown.OrderBy([&](const General& general) { return !user.Generals().IsActive(general->Id); });
    ActivePlaces.Set(Category() == Dislocation ? Format("{0}/{1}", user.Generals().ActiveGenerals().Count(), Data().MaxActiveGeneralsCount) : String(""));
    if (!_selected && Category() == Info && shown.Count() > 0) _selected = shown[0]->Id;
    IsEmptyAvailableGenerals.Set(shown.Count() == 0);
    FreePlaces.Set(std::max(user.Generals().CollectionSize() - all.Count(), 0));
    CanExtend.Set(user.Generals().CollectionExtendedTimes() < Data().GeneralCollectionSlotPrices.Count());
    Generals->Fill<GeneralItemContext>(shown, false, [&](GeneralItemContext& card, const General& general) {
        card.Set(user, general, Improving());
        card.SelectionTypeIndex.Set(static_cast<int32_t>(MarkOf(user, general->Id)));
        card.OnSelect = [self = Weak<GeneralCollectionContext>(this)](int64_t id) {
            if (const auto collection = self.Lock()) collection->OnSelectGeneral(id);
        };
    });
    ShowSelected(user);
}

void GeneralCollectionContext::RefreshOnNormalized(const UserReadGuard& user) {
    for (const auto& card : Generals->GetContexts()) card.Cast<GeneralItemContext>()->ShowTime(user);
}

/// Lets him have the experience, level by level.
static void AddExperience(UserGeneralInfo& general, double gain) {
    general.Experience += gain;
    const auto maxLevel = GeneralsWrapperReadOnly::GetMaxLevel(general);
    while (general.Level < maxLevel) {
        const auto needed = Data().GetLevel(static_cast<int32_t>(general.TypeId), general.Rarity, general.Rank, general.Level)->GeneralExperienceNeededForNextLevel;
        if (needed > general.Experience) return;
        general.Experience -= needed;
        ++general.Level;
    }
}

GeneralCollectionContext::General GeneralCollectionContext::Preview(const UserReadGuard& user, const UserGeneralInfo& general) const {
    auto after = New<UserGeneralInfo>(general);
    after->Unfreeze();
    if (Category() == Awake) {
        after->AwakeningLevel = std::min(after->AwakeningLevel + 1, Data().MaxAwakeningLevel);
    } else if (general.Level >= GeneralsWrapperReadOnly::GetMaxLevel(general)) {
        if (general.Rank != GeneralRank::SixStars) {
            after->Rank = GeneralRank{static_cast<int32_t>(general.Rank) + 1};
            after->Level = 1;
        }
    } else {
        AddExperience(*after, _victims.Sum([&](int64_t id) { return Data().RankInfos[static_cast<int32_t>(user.Generals().Get(id)->Rank)]->ExperienceGained; }));
    }
    return after;
}

void GeneralCollectionContext::ShowSelected(const UserReadGuard& user) {
    const auto selected = _selected ? user.Generals().Get(*_selected) : nullptr;
    SelectedGeneral->Set(user, selected);
    const bool improves = Category() == Awake || Category() == GeneralCenterCategory::Craft;
    HasPreview.Set(selected && improves);
    if (HasPreview) GeneralAfterImprove->Set(user, Preview(user, *selected));
    CanImprove.Set(HasPreview && _victims.Count() > 0);
    ImproveText.SetLocalizedValue(Category() == Awake ? "forms-generalsCenter-awake" : "forms-generalsCenter-improve");

    auto price = New<Resources>();
    if (Category() == GeneralCenterCategory::Craft)
        for (const auto id : _victims) price->Add(*Data().RankInfos[static_cast<int32_t>(user.Generals().Get(id)->Rank)]->FeedingPrice);
    RequiredResources->Set(price, {.Missing = MiniBankHelper::GetMissingResources(user, price)});

    HasItem.Set(selected && Category() == Skill);
    if (!HasItem) return;
    const auto itemId = GeneralsHelper::GetSkillImprovementItem(selected->Rarity);
    const auto offers = MarketOffers::GetItem(user, itemId);
    HasItem.Set(offers.has_value());
    if (!offers) return;
    auto offer = *offers;
    if (offer.Amount > 0)
        offer.Use = [self = Ref(this), id = selected->Id, itemId](int32_t) { self->ImproveSkill(id, itemId); };
    SkillImprovementItem->Set(user, offer);
}

// What a tap does.

void GeneralCollectionContext::OnSelectGeneral(int64_t generalId) {
    const auto select = [self = Ref(this), generalId] {
        self->_selected = generalId;
        self->MarkAsDirty();
    };
    if (Category() == Info) return select();
    if (Category() == Dislocation)
        return GeneralsHelper::ValidateGeneralState(generalId, [self = Ref(this), generalId] { self->Activate(generalId); }, vantrel::Improving::None, {Available, AtSector});
    if (Category() == Skill) return GeneralsHelper::ValidateGeneralState(generalId, select, Improving(), {Available, AtSector});
    if (_selected == generalId) return ClearState();
    if (!_selected) return GeneralsHelper::ValidateGeneralState(generalId, select, Improving(), {Available, AtSector});
    if (_victims.Remove(generalId)) return MarkAsDirty();
    GeneralsHelper::ValidateGeneralState(generalId, [self = Ref(this), generalId] { self->SelectVictim(generalId); }, vantrel::Improving::None, {Available});
}

void GeneralCollectionContext::SelectVictim(int64_t generalId) {
    const auto add = [self = Ref(this), generalId] {
        const auto max = self->MaxVictims(AppModel::ReadUserOrUseCurrent());
        if (self->_victims.Count() >= max && max > 0) self->_victims.RemoveAt(self->_victims.Count() - 1);
        if (max > 0) self->_victims.Add(generalId);
        self->MarkAsDirty();
    };
    // More would be lost on him.
    const bool isEnough = Category() == GeneralCenterCategory::Craft && GeneralAfterImprove->IsMaxLevel && !SelectedGeneral->IsMaxLevel;
    isEnough ? GeneralsHelper::ShowAlertPopup("forms-generalsCenter-craft-enoughGeneralsForSacrificeAlert", nullptr, add) : add();
}

/// Only one of a type works in the sector, and those of one element get on best.
void GeneralCollectionContext::Activate(int64_t generalId) {
    std::optional<int64_t> on = generalId, off;
    bool isDifferent = false;
    {
        const auto user = AppModel::ReadUserOrUseCurrent();
        const auto active = user.Generals().ActiveGenerals();
        if (active.Contains(generalId)) {
            on.reset();
            off = generalId;
        } else {
            const auto general = user.Generals().Get(generalId);
            const auto others = user.Generals().GeneralsCollection().Where([&](const General& other) { return active.Contains(other->Id); });
            if (const auto same = others.FirstOrDefault([&](const General& other) { return other->TypeId == general->TypeId; }))
                off = same->Id;
            else if (active.Count() >= Data().MaxActiveGeneralsCount && active.Count() > 0)
                off = active[active.Count() - 1];
            isDifferent = others.Any([&](const General& other) { return other->Id != off && other->Element != general->Element; });
        }
    }
    const auto activate = [on, off] { New<ActivateGeneralCmd>(on, off)->BlockUi()->Execute(); };
    New<AlertSequence>(activate, std::vector<AlertSequence::AlertCheck>{{[isDifferent] { return isDifferent; }, "forms-activeGenerals-differentElementAlert"}})->StartProcess();
}

static void ShowActivity(int64_t generalId, GeneralInfoState state) {
    AppViewModel::Popups()->Open(PopupType::GeneralsActivityPopup, New<GeneralActivityState>(generalId, state));
}

void GeneralCollectionContext::OnCollectionClick() { AppViewModel::Forms()->Open(FormType::GeneralsCollectionForm); }

void GeneralCollectionContext::OnImprove() {
    if (!_selected) return;
    Category() == Awake ? Awaken() : Craft();
}

void GeneralCollectionContext::Awaken() {
    if (_victims.Count() == 0) return;
    GeneralsHelper::ShowAlertPopup("forms-generalsCenter-awake-improveAlert", nullptr, [id = *_selected, victim = _victims[0]] {
        New<AwakenGeneralCmd>(id, victim)->BlockUi()->IfOk([id] { ShowActivity(id, GeneralInfoState::Awake); })->Execute();
    });
}

void GeneralCollectionContext::Craft() {
    const bool isRanking = SelectedGeneral->IsMaxLevel;
    if (_victims.Count() == 0) return AppViewModel::Dialogs()->OpenMessageBox(Text("forms-generalsCenter-craft-selectGeneralsForSacrifice"));
    if (isRanking && _victims.Count() < MaxVictims(AppModel::ReadUserOrUseCurrent()))
        return AppViewModel::Dialogs()->OpenMessageBox(Text("forms-generalsCenter-craft-notEnoughGeneralsForRankImprove"));
    const auto improve = [id = *_selected, victims = _victims.ToList(), isRanking] {
        GeneralsHelper::ShowAlertPopup("forms-generalsCenter-common-improveAlert", nullptr, [=] {
            if (isRanking)
                New<RaiseGeneralRankCmd>(id, victims)->BlockUi()->IfOk([id] { ShowActivity(id, GeneralInfoState::Ranking); })->Execute();
            else
                New<FeedGeneralCmd>(id, victims)->BlockUi()->Execute();
        });
    };
    if (isRanking || !MiniBankHelper::TryOpenMissingResourcesPopup(RequiredResources->Resources()->Clone(), MissingResourcesMode::ResourcesPacksOffers, improve))
        improve();
}

void GeneralCollectionContext::ImproveSkill(int64_t generalId, BlackMarketItemId itemId) {
    Dictionary<int32_t, int32_t> before;
    {
        const auto general = AppModel::ReadUserOrUseCurrent().Generals().Get(generalId);
        if (!general || GeneralsHelper::IsAllSkillsMaxLevel(*general)) return;
        before = general->SkillLevels;
    }
    New<ImproveGeneralSkillCmd>(generalId, itemId)
        ->BlockUi()
        ->IfOk([generalId, before] {
            const auto general = AppModel::ReadUserOrUseCurrent().Generals().Get(generalId);
            for (const auto& [skill, level] : general->SkillLevels)
                if (!before || before.GetValueOrDefault(skill) != level)
                    return AppViewModel::Popups()->Open(PopupType::GeneralSkillLevelUpPopup, New<GeneralSkillLevelUpState>(generalId, skill));
        })
        ->Execute();
}

// The other tabs.

void SummonTabContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.BlackMarket().ItemsChanged); }
void SummonTabContext::Refresh(const UserReadGuard& user) { Items->Set(user, MarketOffers::Get(user, Categories::Generals, MarketView::AllItems)); }

void MonsterLocationContext::Set(const Ref<UserMonster>& monster) {
    const auto& data = *StaticData::Current()->MonsterData;
    _id = monster->Id;
    Name.Set(LocalizedText::TextOf(data.MonsterTypes[static_cast<int32_t>(monster->MonsterTypeId)]->MonsterName));
    Level.Set(monster->Level);
    HpLeft.Set(static_cast<int32_t>(monster->HpLeft));
    const auto level = data.GetLevelInfo(monster->Level);
    HpMax.Set(level ? static_cast<int32_t>(level->MonsterHitPoints) : 0);
    HitPrice.Set(data.MonsterHitPrice);
}

void GeneralsXPBoostContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Effect().OnEffectsChanged);
    Subscriber.EnableOnNormalized(user);
}

void GeneralsXPBoostContext::Refresh(const UserReadGuard& user) {
    const auto effect = user.Effect().GetActiveEffectForCurrentUser(EffectTypeId::GeneralXPBoost);
    const auto state = effect ? effect->ActiveState : nullptr;
    GeneralXpBooct.Set(state ? state->Power.value_or(0) : 0);
    const auto left = state ? state->Until - user.Normalization().Time() : TimeSpan();
    BoostEffectDuration.Set(left > TimeSpan() ? FormatHelper::GetDateTimeString(left, DateFormatModes::Full) : String(""));
}

void GeneralsXPBoostContext::OnGetBonusClick() {
    if (const auto state = BuyAndUseItemParamsBuilder::Build(EffectTypeId::GeneralXPBoost)) AppViewModel::Popups()->Open(PopupType::BuyAndUseItemPopup, state);
}

void MonsterTabContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Generals().Monsters().OnChanged);
    Subscriber.EnableOnNormalized(user);
}

void MonsterTabContext::Refresh(const UserReadGuard& user) {
    Items->Set(user.Generals().Monsters().Get().Where([](const Ref<UserMonster>& monster) { return monster->HpLeft > 0; })
                   .OrderByDescending([](const Ref<UserMonster>& monster) { return monster->Level; }));
    EnergyRefillPrice->Set(StaticData::Current()->MonsterData->EnergyRefillPrice);
    RefreshOnNormalized(user);
}

void MonsterTabContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto& data = *StaticData::Current()->MonsterData;
    const auto energy = user.Generals().Monsters().EnergyPoints();
    CurrentEnergyPoints.Set(static_cast<int32_t>(energy));
    MaxEnergyPoints.Set(data.MaxEnergyPoints);
    IsEnergyFull.Set(CurrentEnergyPoints >= data.MaxEnergyPoints);
    const auto wait = IsEnergyFull || data.EnergyPerHour <= 0 ? 0 : (std::floor(energy) + 1 - energy) / data.EnergyPerHour;
    NextEnergyPointTime.Set(wait > 0 ? FormatHelper::GetDateTimeString(TimeSpan::FromHours(wait), DateFormatModes::Short) : String(""));
}

void MonsterTabContext::OnRefill() {
    if (IsEnergyFull) return;
    MiniBankHelper::ValidatePurchase({.Price = StaticData::Current()->MonsterData->EnergyRefillPrice->Clone(),
                                      .OnOkCallback = [] { New<RefillEnergyCmd>()->BlockUi()->Execute(); }});
}

void GeneralsCenterContext::Initialize(const UserReadGuard&) { TitleText.SetLocalizedValue("forms-generalsCenter-title"); }

void GeneralsCenterContext::Close() {
    FormContext::Close();
    constexpr int32_t FirstWizard = 86, LastWizard = 90;
    const auto today = AppModel::ServerTime().UtcNow().Date();
    DateTime shown;
    if (DateTime::TryParse(AppModel::Settings().LastTopazShownDate().ViewOrEmpty(), shown) && shown >= today) return;
    {
        const auto user = AppModel::ReadUserOrUseCurrent();
        for (int32_t wizard = FirstWizard; wizard <= LastWizard; ++wizard)
            if (!user.Quests().IsWizardCompleted(wizard)) return;
    }
    AppModel::Settings().SetLastTopazShownDate(today.ToString());
    AppViewModel::Forms()->Open(FormType::BankForm, FormNavigation::OpenTab(static_cast<int32_t>(BankTabType::Topazes)));
}

void GeneralsCenterContext::Refresh(const UserReadGuard& user) {
    ShowMonsterTab.Set(user.MapPos() && StaticData::Current()->MonsterData);
    if (_shown == NotEmptyState() && Tabs->Index() >= 0) return;
    _shown = CurrentState;
    for (const Ref<GeneralCollectionContext>& tab : {Ref(&*Collection), Ref(&*Craft), Ref(&*Dislocations)}) tab->SetCategory(_shown->Category);
    Tabs->SetTab(static_cast<int32_t>(_shown->TabToOpen));
}

}
