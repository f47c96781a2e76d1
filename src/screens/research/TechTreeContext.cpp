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

namespace vantrel {

VANTREL_TYPE(TechTreeElementContext, TreeElementContext,
    FIELD(IsAvailable), FIELD(TechId), FIELD(IsBlackCrystalElement), FIELD(IsLocked), FIELD(IsWizardTarget),
    FIELD(TopIsActive), FIELD(BottomIsActive), FIELD(LeftIsActive), FIELD(RightIsActive), FIELD(SquareIsActive),
    FIELD(LongIsActive), FIELD(ProgressStartValue), METHOD(OnOpenCallback))
VANTREL_TYPE(TechTreeRowContext, Context, FIELD(Elements))
VANTREL_TYPE(TechTreeContext, RefreshableContext,
    FIELD(TechTreeRows), FIELD(ScrollIndex), FIELD(DevelopedLevelsSum), FIELD(AllLevelsSum),
    FIELD(AllDeveloped), FIELD(ShowBonusInfo), METHOD(OpenBonusInfo))

/// If a quest asks the player to research this technology, marks the cell. An element without a technology contains
/// only lines.
void TechTreeElementContext::Set(const Ref<const TreeElement>& element) {
    DataElement = element;
    _type = element ? StaticData::GetObjectType(element->TypeId) : nullptr;
    if (_type) {
        TechId.Set(_type->Id);
        Name.Set(LocalizedText::TextOf(_type->Name));
    }
    IsDataExists.Set(_type != nullptr);
    IsWizardTarget.Set(_type && QuestsUtils::Hints().ResearchTypeId == _type->Id);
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
    // An empty cell never changes. All other cells are refreshed when any technology changes, because its research can
    // unlock the technology in this cell.
    if (!_type) return;
    Subscriber.Enable(user.Technologies().OnChanged);
    if (const auto technology = Technology(user)) Subscriber.Enable(technology->Buyable().OnChanged);
}

/// Shows the state of a technology in the tree: its level, whether the player can research it, and the progress of a
/// running research.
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
    const bool canStart =
        level == 0 && buyable.MissingObjects.IsNullOrEmpty() && buyable.Status != BuyableStatus::LowUserLevel;
    IsAvailable.Set(IsInProgress || canStart);
    IsLocked.Set(!IsDeveloped && !IsAvailable);
    SetTextColor(level, technology->MaxLevel());
    Level.SetFormat("{0}/{1}", level, technology->MaxLevel());
    const auto firstLevel = _type->SaleableInfo->GetLevelInfo(1);
    IsBlackCrystalElement.Set(firstLevel && firstLevel->Price && firstLevel->Price->BlackCrystals > 0);

    const auto remainingTime = construction.LeftTime();
    const auto percent = construction.Progress();
    ProgressStartValue.Set(remainingTime && percent ? static_cast<float>(*percent) / 100 : 0);
    if (remainingTime) SetTime(*remainingTime);
    // While a research is running, update its remaining time every second.
    if (IsInProgress)
        Subscriber.EnableOnNormalized(user);
    else
        Subscriber.DisableOnNormalized();
}

void TechTreeElementContext::OnOpenCallback() {
    if (_type) AppViewModel::Forms()->Open(New<TechInfoState>(_type->Id, /*openPreviousAfterResearch=*/true));
}

List<Ref<const TreeElement>> TechTreeContext::GetElements() const {
    const auto data = StaticData::Current();
    const auto elements = data ? data->TechnologiesByTree().GetValueOrDefault(static_cast<int32_t>(_tree)) : nullptr;
    return elements ? elements : List<Ref<const TreeElement>>::New();
}

/// Puts the technologies into the rows and columns of the tree. Then scrolls to the technology that the player has
/// researched last. If a quest asks for a technology of this tree, `Refresh` scrolls to that one instead.
void TechTreeContext::Initialize(const UserReadGuard& user) {
    using Row = List<Ref<const TreeElement>>;
    auto rows = List<Row>::New();
    for (const auto& element : GetElements()) {
        if (element->Y < 1 || element->X < 1 || element->X > TreeRoutes::Columns) continue;
        while (rows.Count() < element->Y) rows.Add(Row{nullptr, nullptr, nullptr});  // a row of empty cells
        rows[element->Y - 1][element->X - 1] = element;
    }
    TechTreeRows->Set(rows);
    ScrollToLastResearched(user);
    auto& questTechnologyId = QuestsUtils::Hints().ResearchTypeId;
    const auto isQuestTechnology = [&](const auto& element) { return element->TypeId == *questTechnologyId; };
    if (questTechnologyId && GetElements().Any(isQuestTechnology)) {
        SetTechnologyId(*questTechnologyId);
        questTechnologyId.reset();  // scroll to it only once
    }
    // Opening the tree can trigger an offer.
    if (Features()->PromotionOffers->Enabled) AppModel::Promotions().Triggers->TechTreeOpened();
}

void TechTreeContext::Subscribe(const UserReadGuard& user) { Subscriber.Enable(user.Technologies().OnChanged); }

void TechTreeContext::Refresh(const UserReadGuard& user) {
    ShowRoutes(user);
    if (_technologyId == 0) return;
    if (const auto element = GetElements().LastOrDefault([&](const auto& e) { return e->TypeId == _technologyId; }))
        ScrollIndex.Set(std::max(element->Y - 2, 0));
}

/// Highlights the lines between technologies and their requirements, if the player has fulfilled these requirements.
void TechTreeContext::ShowRoutes(const UserReadGuard& user) {
    TreeRoutes highlights(TechTreeRows->Count());
    const auto forEachCell = [this](const auto& handle) {
        for (int32_t row = 0; row < TechTreeRows->Count(); ++row)
            for (int32_t column = 0; column < TreeRoutes::Columns; ++column)
                handle(row, column, *(*(*TechTreeRows)[row]->Elements)[column]);
    };
    forEachCell([&](int32_t row, int32_t column, const TechTreeElementContext& element) {
        const auto technology = element.Technology(user);
        const auto lines = element.Routes();
        if (!technology || !lines) return;
        const auto& missing = technology->Buyable().MissingObjects;
        for (const auto& [requiredId, moves] : lines) {
            const bool isMissing =
                missing && missing.Any([&, id = requiredId](const auto& object) { return object->TypeId == id; });
            if (!isMissing) highlights.HighlightLine(row, column, moves);
        }
    });
    // A line can cross the cells of other technologies, so update the cells after all lines are known.
    forEachCell([&](int32_t row, int32_t column, TechTreeElementContext& element) {
        element.SetActiveLines(highlights.At(row, column));
    });
}

/// Shows how many technologies of this tree the player has researched.
void TechTreeContext::RefreshStatistics(const UserReadGuard& user) {
    int32_t all = 0, researched = 0;
    for (const auto& element : GetElements()) {
        const bool containsOnlyLines = element->TypeId < 0;
        const auto technology = containsOnlyLines ? nullptr : user.Technologies()[element->TypeId];
        if (!technology) continue;
        ++all;
        if (technology->Level() > 0) ++researched;
    }
    DevelopedLevelsSum.Set(researched);
    AllLevelsSum.Set(all);
    AllDeveloped.Set(researched == all);
}

void TechTreeContext::ScrollToLastResearched(const UserReadGuard& user) {
    const auto last = user.Technologies().GetLastResearchedTechnology(_tree);
    ScrollIndex.Set(last ? std::max(last->Y - 2, 0) : 0);
}

void TechTreeContext::ResetToLastResearchedTechnology() {
    ScrollIndex.Set(0);
    ScrollToLastResearched(AppModel::ReadUser());
}

}
