#include "screens/troops/home/ObeliskContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticSkillData.h"
#include "model/config/TreeElement.h"
#include "model/economy/BoostCommands.h"
#include "model/economy/FutureCityIds.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/SkillCommands.h"
#include "model/heroes/SkillType.h"
#include "model/heroes/SkillWrapper.h"
#include "model/heroes/UserSkillData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/PromotionOfferManager.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/TriggerManager.h"
#include "model/settings/FeatureSettings.h"
#include "screens/boosts/BoostState.h"
#include "screens/forms/MarketStates.h"
#include "screens/forms/PurchaseStates.h"
#include "screens/profile/SkillsHelper.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "screens/purchase/MiniBankHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(SkillsItemContext, TreeElementContext,
    FIELD(TypeIconIndex), FIELD(AvailableToDiscard), FIELD(IsLocked), FIELD(Job), METHOD(OnOpenCallback),
    METHOD(OnDiscard))
VANTREL_TYPE(SkillsRowContext, Context, FIELD(Elements))
VANTREL_TYPE(ObeliskContext, FormContextBase,
    FIELD(SkillTreeRows), FIELD(ScrollIndex), FIELD(SkillPoints), FIELD(ChangeModeEnabled), FIELD(EnableChangeButton),
    FIELD(DiscardPointsCount), METHOD(OnChange), METHOD(OnCancel), METHOD(OnApply))
VANTREL_TYPE(SkillInfoPopupContext, PopupContextRefreshableBase,
    FIELD(TypeIconIndex), FIELD(Name), FIELD(Level), FIELD(CurrentBonus), FIELD(NextLevelBonus),
    FIELD(AdditionalDescription), FIELD(Time), FIELD(Required), FIELD(IsAnotherLearned), FIELD(ButtonText),
    FIELD(ShowButton), METHOD(OnClick))

using Marked = Dictionary<int32_t, int32_t>;

static Ref<const SkillType> SkillOf(const Ref<const TreeElement>& element) {
    const auto data = StaticData::Current()->SkillData;
    return element && data ? data->GetSkillType(element->TypeId) : nullptr;
}
static bool IsRunning(const Ref<Skill>& skill) {
    return skill && skill->ConstructionInfo && skill->ConstructionInfo->IsInProgress();
}

/// Shows one cell of the skill tree. Cells without a skill stay empty.
void SkillsItemContext::Set(const State& state) {
    _state = state;
    DataElement = state.DataElement;
    _type = SkillOf(DataElement);
    IsDataExists.Set(_type != nullptr);
    if (_type) {
        Name.Set(LocalizedText::TextOf(_type->Name));
        TypeIconIndex.Set(_type->EffectTypeId);
    }
    MarkAsDirtyAndResubscribe();
}

void SkillsItemContext::Subscribe(const UserReadGuard& user) {
    if (_type) Subscriber.Enable(user.Skills().OnChanged);
}

int32_t SkillsItemContext::MarkedPoints() const {
    return _state.PointsToDiscard ? _state.PointsToDiscard(_type->Id) : 0;
}

/// Some skills require a level of another skill. Returns true if the player has a skill that requires this `level`. The
/// player can't take such a level back. A skill doesn't count if the player is about to lose it, because all of its
/// points are marked to be taken back. A skill that is being learned always counts.
bool SkillsItemContext::IsNeeded(const UserReadGuard& user, int32_t level) const {
    const auto dependents = StaticData::Current()->SkillsDependencies().GetValueOrDefault(_type->Id);
    return dependents && dependents.Any([&](const StaticData::SkillDependency& dependent) {
        if (dependent.Level < level) return false;  // this skill needs only a lower level
        const auto skill = user.Skills().Get(dependent.Id);
        const int32_t keptLevel = skill ? skill->Level() - _state.PointsToDiscard(dependent.Id) : 0;
        return keptLevel > 0 || IsRunning(skill);
    });
}

/// Shows the level of the skill, and whether the player can improve it. The player can also take back points of a
/// skill, and marks them first. The level that is shown doesn't include the marked points.
void SkillsItemContext::Refresh(const UserReadGuard& user) {
    RefreshRoutes();  // the lines between the cells
    if (!_type) return;
    const auto skill = user.Skills().Get(_type->Id);
    const int32_t level = skill ? skill->Level() - MarkedPoints() : 0;
    const int32_t maxLevel = _type->LevelsCount();
    const bool isRunning = IsRunning(skill);
    Level.SetFormat("{0}/{1}", level, maxLevel);
    SetTextColor(level, maxLevel);
    IsDeveloped.Set(level > 0);
    IsInProgress.Set(isRunning);
    IsAvailable.Set(isRunning || SkillsHelper::IsAvailable(user, *_type, skill));
    IsLocked.Set(!IsAvailable && !IsDeveloped);
    ShowTime.Set(isRunning);
    Job->Set(user, isRunning ? BoostState::For(UserRef(user, skill)) : nullptr);
    AvailableToDiscard.Set(level >= 1 && !isRunning && !IsNeeded(user, level));
    if (!isRunning) return Subscriber.DisableOnNormalized();  // there is no remaining time to update
    RefreshOnNormalized(user);
    Subscriber.EnableOnNormalized(user);
}

void SkillsItemContext::RefreshOnNormalized(const UserReadGuard& user) {
    const auto skill = _type ? user.Skills().Get(_type->Id) : nullptr;
    const auto remainingTime = IsRunning(skill) ? skill->ConstructionInfo->LeftTime() : std::nullopt;
    if (remainingTime) SetTime(*remainingTime);
}

void SkillsItemContext::OnOpenCallback() {
    if (_type) _state.OnOpen.SafeInvoke(DataElement);
}

void SkillsItemContext::OnDiscard() {
    if (_type && AvailableToDiscard) _state.OnDiscard.SafeInvoke(_type->Id);
}

/// Builds the rows of the skill tree. Cells without a skill stay empty. Scrolls down to the last skills that the player
/// has learned.
void ObeliskContext::Initialize(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-obelisk-title");
    HelpText.SetLocalizedValue("forms-obelisk-help");
    const auto data = StaticData::Current();
    constexpr int32_t Columns = 3;
    using State = SkillsItemContext::State;
    const State empty{nullptr,
                      [this](int32_t typeId) { return _marks.GetValueOrDefault(typeId); },
                      {this, &ObeliskContext::Discard},
                      {this, &ObeliskContext::OpenSkill}};
    auto rows = List<List<State>>::New();
    if (data->SkillTreeData)
        for (const auto& element : data->SkillTreeData) {
            if (element->Y < 1 || element->X < 1 || element->X > Columns) continue;
            while (rows.Count() < element->Y) rows.Add(List<State>{empty, empty, empty});
            rows[element->Y - 1][element->X - 1].DataElement = element;
        }
    SkillTreeRows->Set(rows);
    ScrollIndex.Set(user.Skills().GetFirstShownRow());
    if (Features()->PromotionOffers->Enabled) AppModel::Promotions().Triggers->SkillTreeOpened();
}

void ObeliskContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Skills().OnChanged);
    Subscriber.Enable(user.Skills().OnDiscard);
    Subscriber.Enable(user.Experience().OnLevelChanged);  // each level brings points
}

void ObeliskContext::Refresh(const UserReadGuard& user) {
    EnableChangeButton.Set(!ChangeModeEnabled && user.Skills().Get().Count() > 0);
    DiscardPointsCount.Set(_marks.Sum([](const auto& mark) { return mark.Value; }));
    const auto points = Localized("forms-obelisk-points", user.Skills().Points());
    SkillPoints.Set(DiscardPointsCount > 0 ? Format("{0} (+{1})", points, DiscardPointsCount.Value()) : points);
}

void ObeliskContext::SetMarks(const Marked& marks) {
    _marks = marks;
    MarkAsDirty();
    for (int32_t row = 0; row < SkillTreeRows->Count(); ++row)
        for (const auto& skill : (*SkillTreeRows)[row]->Elements->GetContexts())
            static_cast<SkillsItemContext&>(*skill).MarkAsDirty();
}

void ObeliskContext::OnChange() {
    ChangeModeEnabled.Set(true);
    MarkAsDirty();
}
void ObeliskContext::OnCancel() {
    ChangeModeEnabled.Set(false);
    SetMarks(Marked::New());
}
void ObeliskContext::Discard(int32_t skillTypeId) {
    if (!ChangeModeEnabled) return;
    auto marks = _marks.Clone();
    ++marks.GetOrAdd(skillTypeId);
    SetMarks(marks);
}

void ObeliskContext::OpenSkill(Ref<const TreeElement> element) {
    if (!ChangeModeEnabled) AppViewModel::Popups()->Open(PopupType::SkillInfoPopup, New<TreeElement>(*element));
}

/// The price for taking back skill points. If `IsFree` is true, the player doesn't pay `Price`. `Price` is null if the
/// game has no price for this.
struct DiscardCost {
    bool IsFree = false;
    Ref<Resources> Price;
};

/// Returns what the player pays for taking back skill points now. The first time is free if the game has an item for
/// this (`isItemInGame`). Without such an item, the first time has a price like all later times. It is free only if
/// this price is empty.
static DiscardCost GetDiscardCost(bool isItemInGame) {
    DiscardCost cost;
    const auto user = AppModel::ReadUser();
    if (const auto nextPrice = user.Skills().GetDiscardPrice()) cost.Price = nextPrice->Clone();
    const bool isFirstTime = user.Skills().PointDiscardsCount() == 0;
    cost.IsFree = isFirstTime && (isItemInGame || !cost.Price || cost.Price->IsEmpty());
    return cost;
}

/// Takes back the marked skill points after the player has confirmed this:
/// - If the game has an item for this, the first time is free. Each later time uses up one item.
/// - Otherwise, the player pays a price, which rises each time.
void ObeliskContext::OnApply() {
    if (DiscardPointsCount == 0) return;
    // The returned action runs the command. The marks disappear as soon as the command starts.
    const auto createAction = [this](const auto& cmd) {
        return DoLater(cmd->IfStarting(Action<>(this, &ObeliskContext::OnCancel)));
    };
    const bool isItemInGame =
        StaticData::Current()->BlackMarketData->GetType(BlackMarketItemId::SkillPointsDiscard) != nullptr;
    const auto [isFree, price] = GetDiscardCost(isItemInGame);
    if (isFree)
        return vantrel::Ask(Warning(Localized("forms-obelisk-firstDiscardConfirmation")),
                            isItemInGame ? createAction(New<DiscardPointsByItemCmd>(_marks))
                                         : createAction(New<DiscardPointsCmd>(_marks)));
    if (const auto items = BuyAndUseItemParamsBuilder::BuildForDiscardSkills()) {
        const auto discard = createAction(New<DiscardPointsByItemCmd>(_marks));
        items->Use = [discard](const Ref<const BlackMarketItem>&) { discard(); };
        return AppViewModel::Popups()->Open(items);
    }
    MiniBankHelper::ValidatePurchase({.Price = price,
                                      .OnOkCallback = createAction(New<DiscardPointsCmd>(_marks)),
                                      .DescriptionText = Localized("popup-skillPointsDiscard-description"),
                                      .ButtonText = Localized("popup-skillPointsDiscard-apply"),
                                      .AlwaysAsks = true});
}

void SkillInfoPopupContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Skills().OnChanged);
    if (IsRunning(user.Skills().Get(CurrentState->TypeId))) Subscriber.EnableOnNormalized(user);
}

/// Shows what a skill does now and at its next level, what the next level requires, and how long it takes. The player
/// can learn only one skill at a time.
void SkillInfoPopupContext::Refresh(const UserReadGuard& user) {
    const auto type = SkillOf(CurrentState);
    if (!type) return;
    const auto skill = user.Skills().Get(type->Id);
    const int32_t level = skill ? skill->Level() : 0;
    TypeIconIndex.Set(type->EffectTypeId);
    Name.Set(LocalizedText::TextOf(type->Name));
    Level.SetLocalizedValue("forms-techInfo-level", level, type->LevelsCount());
    const bool isShort = CurrentState->Echelon.has_value();  // no caption such as "Current:"
    CurrentBonus.Set(SkillsHelper::GetCurrentBonusText(*type, level, isShort));
    NextLevelBonus.Set(SkillsHelper::GetNextLevelBonusText(*type, level, isShort));
    AdditionalDescription.Set(SkillsHelper::GetAdditionalDescription(*type, level));
    ButtonText.SetLocalizedValue(level > 0 ? "popup-skillInfo-upgrade" : "popup-skillInfo-research");
    const auto time = SkillsHelper::GetUpgradeTime(skill, *type);
    const auto timeLabel = Localized(level > 0 ? "popup-skillInfo-upgradeTime" : "popup-skillInfo-researchTime");
    Time.Set(time == "" ? time : Format("{0} {1}", timeLabel, time));
    Required.Set(SkillsHelper::GetRequiredText(user, *type));
    const bool isAvailable = SkillsHelper::IsAvailable(user, *type, skill);
    IsAnotherLearned.Set(isAvailable && user.Skills().IsSkillResearching() && !IsRunning(skill));
    ShowButton.Set(isAvailable && !user.Skills().IsSkillResearching());
}

/// Improves the skill, or offers to buy skill points if the player has none.
void SkillInfoPopupContext::OnClick() {
    ClosePopup();
    if (AppModel::ReadUser().Skills().Points() > 0) return New<ImproveSkillCmd>(CurrentState->TypeId)->Execute();
    Ask(Localized("Skill_NotEnoughSkillPoints"), [] {
        // Skill points are for sale among the offers for black crystals.
        AppViewModel::Forms()->Open(FormType::BlackMarketForm, New<BlackMarketState>(Categories::ProtoCrystals));
    });
}

}
