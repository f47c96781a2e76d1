#include "screens/research/TechTreeContext.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TreeElement.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/market/PromotionOfferManager.h"
#include "model/market/PromotionOfferSettings.h"
#include "model/player/Buyable.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/TriggerManager.h"
#include "model/settings/FeatureSettings.h"
#include "screens/forms/BuildingStates.h"
#include "screens/quests/QuestsUtils.h"
#include "services/text/LocalizedText.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(TechTreeElementContext, TreeElementContext,
    "Assets.Mobile.ViewModel.Base.Forms.ScientificCenter.TechTreeElementContext",
    FIELD(IsAvailable), FIELD(TechId), FIELD(IsBlackCrystalElement), FIELD(IsLocked), FIELD(IsWizardTarget),
    FIELD(TopIsActive), FIELD(BottomIsActive), FIELD(LeftIsActive), FIELD(RightIsActive), FIELD(SquareIsActive),
    FIELD(LongIsActive), FIELD(ProgressStartValue), METHOD(OnOpenCallback))
VANTREL_TYPE(TechTreeRowContext, Context, "Assets.Mobile.ViewModel.Base.Forms.ScientificCenter.TreeRowContext",
    FIELD(Elements))
VANTREL_TYPE(TechTreeContext, RefreshableContext, "Assets.Mobile.ViewModel.Base.Forms.ScientificCenter.TechTreeContext",
    FIELD(TechTreeRows), FIELD(ScrollIndex), FIELD(DevelopedLevelsSum), FIELD(AllLevelsSum),
    FIELD(AllDeveloped), FIELD(ShowBonusInfo), METHOD(OpenBonusInfo))

void TechTreeElementContext::Set(const Ref<const TreeElement>& element) {
    DataElement = element;
    _type = element ? StaticData::GetObjectType(element->TypeId) : nullptr;
    if (_type) {
        TechId.Set(_type->Id);
        Name.Set(LocalizedText::TextOf(_type->Name));
    }
    IsDataExists.Set(_type != nullptr);
    IsWizardTarget.Set(_type && QuestsUtils::Hints().QuestTechTypeId == _type->Id);
    MarkAsDirtyAndResubscribe();
}

Dictionary<int32_t, List<int32_t>> TechTreeElementContext::Routes() const {
    return _type && DataElement->Routes ? DataElement->Routes->Routes : nullptr;
}

Ref<SceneObject> TechTreeElementContext::Technology(const UserReadGuard& user) const {
    return _type ? user.Technologies()[_type->Id] : nullptr;
}

void TechTreeElementContext::SetActiveLines(const TreeRoutes::Cell& lines) {
    TopIsActive.Set(lines.Top);
    LongIsActive.Set(lines.Top);
    BottomIsActive.Set(lines.Bottom);
    LeftIsActive.Set(lines.Left);
    RightIsActive.Set(lines.Right);
    SquareIsActive.Set(lines.Square);
}

void TechTreeElementContext::Subscribe(const UserReadGuard& user) {
    // A change of another technology can unlock this one.
    if (!_type) return;
    Subscriber.Enable(user.Technologies().OnChanged);
    if (const auto technology = Technology(user)) Subscriber.Enable(technology->Buyable().OnChanged);
}

/// Shows a technology in the tree: its level, and whether the player can research it.
void TechTreeElementContext::Refresh(const UserReadGuard& user) {
    RefreshRoutes();
    const auto technology = Technology(user);
    IsLocked.Set(!technology);
    if (!technology) return;

    const auto& construction = *technology->ConstructionInfo;
    const int32_t level = technology->Level();
    IsDeveloped.Set(level > 0);
    IsInProgress.Set(construction.IsInProgress());
    ShowTime.Set(IsInProgress);
    const auto& buyable = technology->Buyable();
    IsAvailable.Set(IsInProgress || (level == 0 && buyable.MissingObjects.IsNullOrEmpty() &&
                                     buyable.Status != BuyableStatus::LowUserLevel));
    IsLocked.Set(!IsDeveloped && !IsAvailable);
    SetTextColor(level, technology->MaxLevel());
    Level.SetFormat("{0}/{1}", level, technology->MaxLevel());
    const auto first = _type->SaleableInfo->GetLevelInfo(1);
    IsBlackCrystalElement.Set(first && first->Price && first->Price->BlackCrystals > 0);

    const auto left = construction.LeftTime();
    const auto progress = construction.Progress();
    ProgressStartValue.Set(left && progress ? static_cast<float>(*progress) / 100 : 0);
    if (left) SetTime(*left);
    if (IsInProgress)
        Subscriber.EnableOnNormalized(user);
    else
        Subscriber.DisableOnNormalized();
}

void TechTreeElementContext::OnOpenCallback() {
    if (_type) AppViewModel::Forms()->Open(FormType::TechInfoForm, New<TechInfoState>(_type->Id, true));
}

List<Ref<const TreeElement>> TechTreeContext::GetElements() const {
    const auto data = StaticData::Current();
    const auto elements = data ? data->TechnologiesByTree().GetValueOrDefault(static_cast<int32_t>(_tree)) : nullptr;
    return elements ? elements : List<Ref<const TreeElement>>::New();
}

/// Builds the rows of the tree, and scrolls to the technology that a quest asks for.
void TechTreeContext::Initialize(const UserReadGuard& user) {
    using Row = List<Ref<const TreeElement>>;
    auto rows = List<Row>::New();
    for (const auto& element : GetElements()) {
        if (element->Y < 1 || element->X < 1 || element->X > TreeRoutes::Columns) continue;
        while (rows.Count() < element->Y) rows.Add(Row{nullptr, nullptr, nullptr});
        rows[element->Y - 1][element->X - 1] = element;
    }
    TechTreeRows->Set(rows);
    ScrollToLastResearched(user);
    auto& wanted = QuestsUtils::Hints().QuestTechTypeId;
    if (wanted && GetElements().Any([&](const auto& element) { return element->TypeId == *wanted; })) {
        _technologyId = *wanted;
        wanted.reset();
    }
    if (Features()->PromotionOffers->Enabled) AppModel::Promotions().Triggers->TechTreeOpened();
}

void TechTreeContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Technologies().OnChanged); }

void TechTreeContext::Refresh(const UserReadGuard& user) {
    ShowRoutes(user);
    if (_technologyId == 0) return;
    if (const auto element = GetElements().LastOrDefault([&](const auto& e) { return e->TypeId == _technologyId; }))
        ScrollIndex.Set(std::max(element->Y - 2, 0));
}

/// Lights the lines that lead to technologies whose requirements are met.
void TechTreeContext::ShowRoutes(const UserReadGuard& user) {
    TreeRoutes routes(TechTreeRows->Count());
    const auto forEach = [this](const auto& act) {
        for (int32_t row = 0; row < TechTreeRows->Count(); ++row)
            for (int32_t column = 0; column < TreeRoutes::Columns; ++column)
                act(row, column, *(*(*TechTreeRows)[row]->Elements)[column]);
    };
    forEach([&](int32_t row, int32_t column, const TechTreeElementContext& element) {
        const auto technology = element.Technology(user);
        const auto ways = element.Routes();
        if (!technology || !ways) return;
        const auto& missing = technology->Buyable().MissingObjects;
        for (const auto& [required, moves] : ways)
            if (!missing || !missing.Any([&](const auto& object) { return object->TypeId == required; }))
                routes.Light(row, column, moves);
    });
    forEach([&](int32_t row, int32_t column, TechTreeElementContext& element) {
        element.SetActiveLines(routes.At(row, column));
    });
}

/// Counts how many technologies of this tree the player has researched.
void TechTreeContext::RefreshStatistics(const UserReadGuard& user) {
    int32_t all = 0, developed = 0;
    for (const auto& element : GetElements()) {
        const auto technology = element->TypeId < 0 ? nullptr : user.Technologies()[element->TypeId];
        if (!technology) continue;
        ++all;
        if (technology->Level() > 0) ++developed;
    }
    DevelopedLevelsSum.Set(developed);
    AllLevelsSum.Set(all);
    AllDeveloped.Set(developed == all);
}

void TechTreeContext::ScrollToLastResearched(const UserReadGuard& user) {
    const auto last = user.Technologies().GetLastResearchedTechnology(_tree);
    ScrollIndex.Set(last ? std::max(last->Y - 2, 0) : 0);
}

void TechTreeContext::ResetToLastResearcedTechnology() {
    ScrollIndex.Set(0);
    ScrollToLastResearched(AppModel::ReadUserOrUseCurrent());
}

}
