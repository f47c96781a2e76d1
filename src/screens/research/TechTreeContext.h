#pragma once

#include "model/player/UserRef.h"
#include "screens/controls/TreeElementContext.h"
#include "screens/research/TreeRoutes.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class SceneObject;
class SceneObjectType;
enum class TechnologyTreeId : int32_t;

/// A technology in its cell of the tree. Some cells have only lines.
class TechTreeElementContext : public TreeElementContext {
    VANTREL_OBJECT(TechTreeElementContext)
public:
    IntProperty TechId;
    BoolProperty IsBlackCrystalElement, IsLocked;
    /// A quest leads here.
    BoolProperty IsWizardTarget;
    // A lit line ends there.
    BoolProperty TopIsActive, BottomIsActive, LeftIsActive, RightIsActive, SquareIsActive, LongIsActive;
    /// Of the research that runs, from 0 to 1.
    FloatProperty ProgressStartValue;

    /// Null for an empty cell.
    void Set(const Ref<const TreeElement>& element);
    void SetActiveLines(const TreeRoutes::Cell& lines);
    /// What has to be researched before, with the way to it; absent for nothing.
    Dictionary<int32_t, List<int32_t>> Routes() const;
    /// Null in a cell without one.
    Ref<SceneObject> Technology(const UserReadGuard& user) const;

    void OnOpenCallback();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    Ref<const SceneObjectType> _type;
};

class TechTreeRowContext : public SimpleContext {
    VANTREL_OBJECT(TechTreeRowContext)
    Child<ContextList<TechTreeElementContext>> Elements;

    void Set(const List<Ref<const TreeElement>>& row) { Elements->Set(row); }
};

/// One of the trees of technologies, as a grid.
class TechTreeContext : public RefreshableContext {
    VANTREL_OBJECT(TechTreeContext)
public:
    TechTreeContext() = default;
    explicit TechTreeContext(TechnologyTreeId tree) : _tree(tree) {}

    Child<ContextList<TechTreeRowContext>> TechTreeRows;
    /// The row that is brought into view.
    IntProperty ScrollIndex;
    // How many of the technologies are researched.
    IntProperty DevelopedLevelsSum, AllLevelsSum;
    BoolProperty AllDeveloped;
    BoolProperty ShowBonusInfo;

    /// Brings it into view; until the tab is left.
    void SetTechnologyId(int32_t typeId) noexcept { _technologyId = typeId; }
    void RefreshStatistics(const UserReadGuard& user);
    void ResetToLastResearcedTechnology();
    void OpenBonusInfo() { ShowBonusInfo.Set(!ShowBonusInfo); }

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void OnEnabled() override { ShowBonusInfo.Set(false); }
    void OnDisabled() override { _technologyId = 0; }

private:
    List<Ref<const TreeElement>> GetElements() const;
    void ScrollToLastResearched(const UserReadGuard& user);
    void ShowRoutes(const UserReadGuard& user);

    const TechnologyTreeId _tree{};
    int32_t _technologyId = 0;
};

}
