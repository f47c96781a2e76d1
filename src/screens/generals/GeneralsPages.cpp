#include "screens/generals/GeneralsPages.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticGeneralsData.h"
#include "model/heroes/GeneralCommands.h"
#include "model/heroes/GeneralIds.h"
#include "model/heroes/GeneralTypeInfo.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "screens/controls/PopupQueue.h"
#include "screens/controls/ShowMessage.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/GeneralsStates.h"
#include "screens/purchase/ItemPurchase.h"
#include "screens/purchase/MiniBankHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(GeneralsPage, RefreshableContext,
    FIELD(Generals), FIELD(DropDownMenu), FIELD(IsEmptyAvailableGenerals), FIELD(EmptyCollectionMessage),
    FIELD(FreePlaces), FIELD(CanExtend), FIELD(ExtensionPrice), FIELD(SelectedGeneral), FIELD(ResetVloc),
    METHOD(OnCollectionClick), METHOD(OnRecruit), METHOD(OnExtend), METHOD(SetImprovableFirst))
VANTREL_TYPE(GeneralsInfoPage, GeneralsPage)
VANTREL_TYPE(GeneralsSkillsPage, GeneralsPage, FIELD(SkillImprovementItem), FIELD(HasItem))
VANTREL_TYPE(GeneralsSacrificePage, GeneralsPage,
    FIELD(GeneralAfterImprove), FIELD(HasPreview), FIELD(Victims), FIELD(CanImprove), FIELD(ImproveText),
    FIELD(RequiredResources), METHOD(OnImprove))
VANTREL_TYPE(GeneralsAwakePage, GeneralsSacrificePage)
VANTREL_TYPE(GeneralsCraftPage, GeneralsSacrificePage)
VANTREL_TYPE(GeneralsSectorPage, GeneralsPage, FIELD(ActivePlaces))
VANTREL_TYPE(GeneralsCollectionTabContext, Context, FIELD(Tabs), HIDDEN(Info), HIDDEN(Skills), HIDDEN(Awake))

using enum GeneralState;
using GeneralList = GeneralsHelper::Generals;

static const StaticGeneralsData& Data() { return *StaticData::Current()->GeneralsData; }
static const GeneralRankInfo& GetRankInfo(const UserGeneralInfo& general) {
    return *Data().RankInfos[static_cast<int32_t>(general.Rank)];
}
static bool IsAtMaxLevel(const UserGeneralInfo& general) { return GeneralsHelper::IsAtMaxLevel(general); }

static GeneralList FilterAvailable(const UserReadGuard& user, const GeneralList& generals,
                                   GeneralImprovingParam improving) {
    return generals.Where(
        [&](const auto& general) { return GeneralsHelper::GetState(user, *general, improving) == Available; });
}

void GeneralsPage::Initialize(const UserReadGuard&) {
    EmptyCollectionMessage.SetLocalizedValue(_emptyKey);
    DropDownMenu->SetLocalized(GeneralsHelper::GetSortOrdersList(),
                               static_cast<int32_t>(GeneralsHelper::GetGeneralsSortOrder()));
    DropDownMenu->OnItemSelected.Subscribe({this, &GeneralsPage::OnOrderChange});
}

void GeneralsPage::OnOrderChange() {
    GeneralsHelper::SaveGeneralsSortOrder(GeneralsSortOrder{DropDownMenu->Index()});
    MarkAsDirty();
}

void GeneralsPage::Subscribe(const UserReadGuard& user) {
    // The player may have changed the sort order on another page, so show the saved order.
    DropDownMenu->SetIndex(static_cast<int32_t>(GeneralsHelper::GetGeneralsSortOrder()));
    Subscriber.Enable(user.Generals().OnChanged);
    Subscriber.EnableForUnits(user);
    Subscriber.EnableOnNormalized(user);
}

void GeneralsPage::ClearState() {
    _selected.reset();
    MarkAsDirty();
}

void GeneralsPage::SetImprovableFirst(bool isSet) {
    if (_areImprovableFirst == isSet) return;
    _areImprovableFirst = isSet;
    MarkAsDirty();
}

void GeneralsPage::OnCollectionClick() { AppViewModel::Forms()->Open(FormType::GeneralsCollectionForm); }

/// Opens the tab with the scrolls, which bring new generals.
void GeneralsPage::OnRecruit() {
    AppViewModel::Forms()->Open(New<GeneralsCenterState>(GeneralCenterCategory::Scrolls));
}

void GeneralsPage::Select(int64_t generalId) {
    const bool hasChanged = _selected != generalId;
    _selected = generalId;
    if (hasChanged) ResetVloc.Set();  // scrolls the list back to its start
    MarkAsDirty();
}

GeneralsPage::General GeneralsPage::FindSelected(const UserReadGuard& user) const {
    return _selected ? user.Generals().Get(*_selected) : nullptr;
}
GeneralList GeneralsPage::FindPinned(const UserReadGuard&, const GeneralList&) const { return GeneralList::New(); }

GeneralSelectionType GeneralsPage::GetHighlight(const UserReadGuard&, int64_t generalId) const {
    return _selected == generalId ? GeneralSelectionType::Simple : GeneralSelectionType::None;
}

bool GeneralsPage::IsValid(const UserReadGuard& user, const UserGeneralInfo& selected) const {
    const auto state = GeneralsHelper::GetState(user, selected, _improving);
    return state == Available || state == AtSector;
}

/// Lists all generals of the player. The list begins with the generals that can be selected on this page. The others
/// are darker. A tap on a darker general shows the reason.
void GeneralsPage::Refresh(const UserReadGuard& user) {
    auto selected = FindSelected(user);
    const bool isSelectionValid = selected && IsValid(user, *selected);
    if (_selected && !isSelectionValid) {
        ClearState();
        selected = nullptr;
    }
    const auto all = user.Generals().GeneralsCollection();
    const auto offered =
        GeneralsHelper::SortGenerals(user, all.Where([&](const General& general) { return IsOffered(user, *general); }),
                                     GeneralsSortOrder{DropDownMenu->Index()}, _improving);
    ShowCards(user, all, offered);
    ShowExtension(user, all.Count());
    ShowSelected(user, selected);
}

/// Fills the list with all generals. The player can select those in `offered` on this page, so they come before the
/// others. The list begins with the generals from `FindPinned`, for example those who are active in the base. A tap on
/// a general who isn't in `offered` shows the reason.
void GeneralsPage::ShowCards(const UserReadGuard& user, const GeneralList& all, const GeneralList& offered) {
    const auto pinned = FindPinned(user, offered);
    auto shown = pinned.ToList();
    shown.AddRange(offered.Where([&](const General& general) { return !pinned.Contains(general); }));
    IsEmptyAvailableGenerals.Set(shown.Count() == 0);
    shown.AddRange(all.Where([&](const General& general) { return !offered.Contains(general); }));
    Generals->Fill<GeneralItemContext>(shown, [&](GeneralItemContext& card, const General& general) {
        card.Set(user, general, _improving);
        card.IsAvailable.Set(offered.Contains(general));
        card.SelectionTypeIndex.Set(GetHighlight(user, general->Id));
        card.OnSelect = [self = Weak<GeneralsPage>(this), isOffered = card.IsAvailable.Value()](int64_t id) {
            const auto page = self.Lock();
            if (page && isOffered)
                page->OnSelectGeneral(id);
            else if (page)
                ShowMessage(page->WhyNotOffered());
        };
    });
}

/// Shows how many places for generals are free, and the price for more places. A player without generals needs no more
/// places, so the price is hidden.
void GeneralsPage::ShowExtension(const UserReadGuard& user, int32_t generalsCount) {
    FreePlaces.Set(std::max(user.Generals().CollectionSize() - generalsCount, 0));
    const auto& prices = Data().GeneralCollectionSlotPrices;
    const auto extensionsCount = user.Generals().CollectionExtendedTimes();
    CanExtend.Set(generalsCount > 0 && extensionsCount < prices.Count());
    ExtensionPrice->SetPrice(CanExtend ? prices[extensionsCount] : nullptr);
}

void GeneralsPage::RefreshOnNormalized(const UserReadGuard& user) {
    if (!GeneralItemContext::ShowTimes(user, *Generals)) MarkAsDirty();
}

void GeneralsPage::ShowSelected(const UserReadGuard& user, const General& selected) {
    SelectedGeneral->Set(user, selected);
}

void GeneralsInfoPage::Refresh(const UserReadGuard& user) {
    GeneralsPage::Refresh(user);
    if (_selected || Generals->Count() == 0) return;
    _selected = (*Generals)[0]->GeneralId;
    GeneralsPage::Refresh(user);
}

void GeneralsInfoPage::OnSelectGeneral(int64_t generalId) {
    if (_selected != generalId) return Select(generalId);
    GeneralsHelper::ValidateGeneralState(generalId, [] {}, {}, {Available});
}

void GeneralsSkillsPage::Subscribe(const UserReadGuard& user) {
    GeneralsPage::Subscribe(user);
    Subscriber.Enable(user.BlackMarket().ItemsChanged);
}

GeneralList GeneralsSkillsPage::FindPinned(const UserReadGuard& user, const GeneralList& offered) const {
    auto first = GeneralList::New();
    if (!_areImprovableFirst) return first;
    if (const auto general = GeneralsHelper::GetGeneralForSkillUp(user, FilterAvailable(user, offered, _improving)))
        first.Add(general);
    return first;
}

void GeneralsSkillsPage::OnSelectGeneral(int64_t generalId) {
    GeneralsHelper::ValidateGeneralState(generalId, [self = Ref(this), generalId] { self->Select(generalId); },
                                         _improving, {Available, AtSector});
}

/// Shows the selected general and the item that improves a skill of this general. A tap on the item uses it, or buys
/// and uses it if the player has none.
void GeneralsSkillsPage::ShowSelected(const UserReadGuard& user, const General& selected) {
    GeneralsPage::ShowSelected(user, selected);
    const auto itemId = selected ? GeneralsHelper::GetSkillImprovementItem(selected->Rarity) : BlackMarketItemId{};
    auto offer = selected ? MarketOffers::GetItem(user, itemId) : std::nullopt;
    HasItem.Set(offer.has_value());
    if (!offer) return;
    // `SkillImprovementItem` belongs to this page and stores this callback. A `Ref` to the page would be a cycle and
    // keep the page alive forever.
    const Action<> improve = [page = Weak(this), id = selected->Id, itemId] {
        if (const auto self = page.Lock()) self->Improve(id, itemId);
    };
    // Replace the usual actions of the item, so that it is used for the selected general.
    const bool ownsItem = offer->Amount > 0;
    const bool canBuyItem = static_cast<bool>(offer->Buy);
    if (ownsItem)
        offer->Use = [improve](int32_t) { improve(); };
    else if (canBuyItem)
        offer->BuyAndUse = [improve, item = StaticData::Current()->BlackMarketData->GetType(itemId)](int32_t) {
            ItemPurchase::BuyAndUse(item, improve);
        };
    if (ownsItem || canBuyItem) offer->Description = Localized("forms-generalsCenter-skills-book");
    SkillImprovementItem->Set(user, *offer);
}

/// Uses an item that improves a skill of a general. The server chooses the skill, so the client compares the skills
/// before and after, and shows the one that has changed.
void GeneralsSkillsPage::Improve(int64_t generalId, BlackMarketItemId itemId) {
    // The command changes the levels, so remember them first.
    const auto general = AppModel::ReadUser().Generals().Get(generalId);
    if (!general || GeneralsHelper::IsAllSkillsMaxLevel(*general)) return;
    const auto levelsBefore = general->SkillLevels;
    Do(New<ImproveGeneralSkillCmd>(generalId, itemId), [generalId, levelsBefore] {
        const auto general = AppModel::ReadUser().Generals().Get(generalId);
        for (const auto& [skill, level] : general->SkillLevels)
            if (!levelsBefore || levelsBefore.GetValueOrDefault(skill) != level)
                return AppViewModel::Popups()->Open(New<GeneralSkillLevelUpState>(generalId, skill));
    });
}

static void ShowActivity(int64_t generalId, GeneralInfoState state) {
    AppViewModel::Popups()->Open(New<GeneralActivityState>(generalId, state));
}

void GeneralsSacrificePage::ClearState() {
    _victims.Clear();
    GeneralsPage::ClearState();
}

GeneralSelectionType GeneralsSacrificePage::GetHighlight(const UserReadGuard&, int64_t generalId) const {
    if (_selected == generalId) return GeneralSelectionType::ImproveOrActivate;
    return _victims.Contains(generalId) ? GeneralSelectionType::Sacrifice : GeneralSelectionType::None;
}

void GeneralsSacrificePage::Refresh(const UserReadGuard& user) {
    _victims = _victims.Where([&](int64_t id) {
        const auto general = user.Generals().Get(id);
        return general && IsOffered(user, *general) && GeneralsHelper::GetState(user, *general) == Available;
    });
    GeneralsPage::Refresh(user);
}

/// Shows the selected general before and after the improvement, how many generals this uses up, and the price.
void GeneralsSacrificePage::ShowSelected(const UserReadGuard& user, const General& selected) {
    GeneralsPage::ShowSelected(user, selected);
    HasPreview.Set(static_cast<bool>(selected));
    CanImprove.Set(HasPreview && _victims.Count() > 0);
    ImproveText.SetLocalizedValue(_improveKey);
    if (!selected) return;
    Victims.SetFormat("{0}/{1}", _victims.Count(), MaxVictims(*selected));
    const auto improvedGeneral = New<UserGeneralInfo>(*selected);
    improvedGeneral->Unfreeze();  // show the general alive
    Preview(user, *improvedGeneral);
    GeneralAfterImprove->Set(user, improvedGeneral);
    const auto price = PriceOf(user);
    RequiredResources->SetPrice(user, price);
}

/// Handles a tap on a general. The first tap selects the general to improve. Further taps select the generals that are
/// used up for the improvement. A tap on a selected general cancels the selection. The general to improve can be active
/// in the base, but the generals that are used up must be available.
void GeneralsSacrificePage::OnSelectGeneral(int64_t generalId) {
    if (_selected == generalId) return ClearState();
    if (!_selected)
        return GeneralsHelper::ValidateGeneralState(
            generalId, [self = Ref(this), generalId] { self->Select(generalId); }, _improving, {Available, AtSector});
    const bool wasVictim = _victims.Remove(generalId);
    if (wasVictim) return MarkAsDirty();
    constexpr Improving NotImproved{};  // so a general with the highest level can be used up, too
    GeneralsHelper::ValidateGeneralState(generalId, [self = Ref(this), generalId] { self->SelectVictim(generalId); },
                                         NotImproved, {Available});
}

void GeneralsSacrificePage::SelectVictim(int64_t generalId) {
    const auto selected = FindSelected(AppModel::ReadUser());
    if (!selected) return;
    if (_victims.Count() >= MaxVictims(*selected)) _victims.RemoveAt(_victims.Count() - 1);
    _victims.Add(generalId);
    MarkAsDirty();
}

bool GeneralsAwakePage::IsOffered(const UserReadGuard& user, const UserGeneralInfo& general) const {
    if (const auto selected = FindSelected(user)) return GeneralsHelper::AreTwins(*selected, general);
    return user.Generals().GeneralsCollection().Any(
        [&](const General& other) { return other->Id != general.Id && GeneralsHelper::AreTwins(*other, general); });
}

GeneralList GeneralsAwakePage::FindPinned(const UserReadGuard& user, const GeneralList& offered) const {
    return _areImprovableFirst ? GeneralsHelper::GetGeneralsForAwakening(FilterAvailable(user, offered, {}))
                          : GeneralList::New();
}

bool GeneralsAwakePage::IsValid(const UserReadGuard& user, const UserGeneralInfo& selected) const {
    return GeneralsSacrificePage::IsValid(user, selected) &&
           user.Generals().GeneralsCollection().Count(
               [&](const General& general) { return GeneralsHelper::AreTwins(selected, *general); }) > 1;
}

void GeneralsAwakePage::Preview(const UserReadGuard&, UserGeneralInfo& general) const {
    general.AwakeningLevel = std::min(general.AwakeningLevel + 1, Data().MaxAwakeningLevel);
}

void GeneralsAwakePage::OnImprove() {
    if (!_selected || _victims.Count() == 0) return;
    const auto awaken = New<AwakenGeneralCmd>(*_selected, _victims[0]);
    awaken->IfOk([id = *_selected] { ShowActivity(id, GeneralInfoState::Awake); });
    Ask(Warning(Localized("forms-generalsCenter-awake-improveAlert")), awaken);
}

void GeneralsCraftPage::RefreshOnNormalized(const UserReadGuard& user) {
    GeneralsPage::RefreshOnNormalized(user);
    ShowSelected(user, FindSelected(user));  // updates the missing resources
}

bool GeneralsCraftPage::IsOffered(const UserReadGuard& user, const UserGeneralInfo& general) const {
    const auto selected = FindSelected(user);
    return !selected || !IsAtMaxLevel(*selected) || selected->Rank == general.Rank;
}

GeneralList GeneralsCraftPage::FindPinned(const UserReadGuard&, const GeneralList& offered) const {
    return offered.Where(
        [this](const General& general) { return _areImprovableFirst && IsAtMaxLevel(*general) && !general->IsDead(); });
}

int32_t GeneralsCraftPage::MaxVictims(const UserGeneralInfo& selected) const {
    return IsAtMaxLevel(selected) ? static_cast<int32_t>(selected.Rank) : Data().MaxFeedingVictimsCount;
}

/// Adds experience to a general and raises the level as long as the experience is sufficient. Each new level costs a
/// certain amount of experience. The general keeps the rest for the next level.
static void AddExperience(UserGeneralInfo& general, double gainedExperience) {
    general.Experience += gainedExperience;
    const auto maxLevel = GeneralsWrapper::GetMaxLevel(general);
    while (general.Level < maxLevel) {
        const auto neededExperience =
            Data()
                .GetLevel(static_cast<int32_t>(general.TypeId), general.Rarity, general.Rank, general.Level)
                ->GeneralExperienceNeededForNextLevel;
        if (neededExperience > general.Experience) return;
        general.Experience -= neededExperience;
        ++general.Level;
    }
}

void GeneralsCraftPage::Preview(const UserReadGuard& user, UserGeneralInfo& general) const {
    if (!IsAtMaxLevel(general))
        return AddExperience(
            general, _victims.Sum([&](int64_t id) { return GetRankInfo(*user.Generals().Get(id)).ExperienceGained; }));
    if (general.Rank == GeneralRank::SixStars) return;
    general.Rank = GeneralRank{static_cast<int32_t>(general.Rank) + 1};
    general.Level = 1;
}

Ref<Resources> GeneralsCraftPage::PriceOf(const UserReadGuard& user) const {
    auto price = New<Resources>();
    if (SelectedGeneral->IsMaxLevel) return price;  // a higher rank costs no resources, only the other generals
    for (const auto id : _victims) price->Add(*GetRankInfo(*user.Generals().Get(id)).FeedingPrice);
    return price;
}

void GeneralsCraftPage::SelectVictim(int64_t generalId) {
    // If the generals selected so far are sufficient for the highest level, ask before the player wastes another
    // general.
    const bool isEnough = GeneralAfterImprove->IsMaxLevel && !SelectedGeneral->IsMaxLevel;
    if (!isEnough) return GeneralsSacrificePage::SelectVictim(generalId);
    vantrel::Ask(Localized("forms-generalsCenter-craft-enoughGeneralsForSacrificeAlert"),
        [self = Ref(this), generalId] { self->GeneralsSacrificePage::SelectVictim(generalId); });
}

/// Improves the selected general. This uses up the generals that the player has chosen as victims, so the player must
/// confirm it. A general at the highest level gets a star, which needs a certain number of victims. Any other general
/// gets the victims' experience (`FeedGeneralCmd`), which costs resources.
void GeneralsCraftPage::OnImprove() {
    const auto selected = FindSelected(AppModel::ReadUser());
    if (!selected) return;
    if (_victims.Count() == 0) return ShowMessage("forms-generalsCenter-craft-selectGeneralsForSacrifice");
    const auto victims = _victims.ToList();
    const auto lostGenerals = AppModel::ReadUser().Generals().GeneralsCollection().Where(
        [&](const General& general) { return victims.Contains(general->Id); });
    const auto names = lostGenerals.Select(
        [](const General& general) { return GeneralsHelper::GetGeneralName(general->TypeId); });
    const auto question = Localized("forms-generalsCenter-common-improveAlert", String::Join(", ", names));
    if (IsAtMaxLevel(*selected)) {
        if (victims.Count() < MaxVictims(*selected))
            return ShowMessage("forms-generalsCenter-craft-notEnoughGeneralsForRankImprove");
        const auto raise = New<RaiseGeneralRankCmd>(selected->Id, victims);
        raise->IfOk([id = selected->Id] { ShowActivity(id, GeneralInfoState::Ranking); });
        return Ask(Warning(question), raise);
    }
    const auto feed = [self = Ref(this), question, id = selected->Id, victims] {
        self->Ask(Warning(question), New<FeedGeneralCmd>(id, victims));
    };
    // If resources are missing, a popup opens. It calls `feed` as soon as the player has enough.
    const bool lacksResources = MiniBankHelper::TryOpenMissingResourcesPopup(
        RequiredResources->Resources()->Clone(), MissingResourcesMode::ResourcesPacksOffers, feed);
    if (!lacksResources) feed();
}

void GeneralsSectorPage::Refresh(const UserReadGuard& user) {
    GeneralsPage::Refresh(user);
    ActivePlaces.SetFormat("{0}/{1}", user.Generals().ActiveGenerals().Count(), Data().MaxActiveGeneralsCount);
}

bool GeneralsSectorPage::IsOffered(const UserReadGuard& user, const UserGeneralInfo& general) const {
    return user.Generals().IsActive(general.Id) ||
           Data().GetType(static_cast<int32_t>(general.TypeId))->UsageInfo->SectorUsage;
}

GeneralList GeneralsSectorPage::FindPinned(const UserReadGuard& user, const GeneralList&) const {
    return user.Generals().GeneralsCollection().Where(
        [&](const General& general) { return user.Generals().IsActive(general->Id); });
}

GeneralSelectionType GeneralsSectorPage::GetHighlight(const UserReadGuard& user, int64_t generalId) const {
    return user.Generals().IsActive(generalId) ? GeneralSelectionType::ImproveOrActivate : GeneralSelectionType::None;
}

void GeneralsSectorPage::OnSelectGeneral(int64_t generalId) {
    GeneralsHelper::ValidateGeneralState(generalId, [self = Ref(this), generalId] { self->Activate(generalId); }, {},
                                         {Available, AtSector});
}

/// Returns the id of the active general that `general` replaces. Only one general of each type can be active, so an
/// active general of the same type is always replaced. If there is none, but all places are taken, the last general in
/// `activeIds` is replaced. Returns null if nobody must be replaced.
static std::optional<int64_t> FindReplaced(const List<int64_t>& activeIds,
                                           const GeneralsHelper::Generals& activeGenerals,
                                           const UserGeneralInfo& general) {
    const auto sameType =
        activeGenerals.FirstOrDefault([&](const auto& active) { return active->TypeId == general.TypeId; });
    if (sameType) return sameType->Id;
    const bool areAllPlacesTaken = activeIds.Count() >= Data().MaxActiveGeneralsCount && activeIds.Count() > 0;
    return areAllPlacesTaken ? std::optional(activeIds[activeIds.Count() - 1]) : std::nullopt;
}

/// Activates a general in the base, or deactivates an active one. If all places are taken, or if a general of the same
/// type is active, the new general replaces another one. Generals of the same element work better together, so the
/// player is warned if the elements differ.
void GeneralsSectorPage::Activate(int64_t generalId) {
    std::optional<int64_t> activatedId = generalId, deactivatedId;
    bool hasOtherElement = false;
    const auto user = AppModel::ReadUser();
    const auto activeIds = user.Generals().ActiveGenerals();
    if (activeIds.Contains(generalId)) {
        activatedId.reset();
        deactivatedId = generalId;
    } else {
        const auto general = user.Generals().Get(generalId);
        const auto activeGenerals = user.Generals().GeneralsCollection().Where(
            [&](const General& each) { return activeIds.Contains(each->Id); });
        deactivatedId = FindReplaced(activeIds, activeGenerals, *general);
        hasOtherElement = activeGenerals.Any(
            [&](const General& active) { return active->Id != deactivatedId && active->Element != general->Element; });
    }
    const auto activate = New<ActivateGeneralCmd>(activatedId, deactivatedId);
    if (hasOtherElement)
        Ask(Localized("forms-activeGenerals-differentElementAlert"), activate);
    else
        Do(activate);
}

void GeneralsCollectionTabContext::SetUp() {
    Tabs->OnTabIndexChange.Subscribe({this, &GeneralsCollectionTabContext::OnTabIndexChange});
}
void GeneralsCollectionTabContext::OnTabIndexChange() {
    if (Tabs->Index() >= 0) (*Tabs)[Tabs->Index()].Cast<GeneralsPage>()->ClearState();
}

}
