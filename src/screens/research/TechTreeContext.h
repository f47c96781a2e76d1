#pragma once

#include "model/player/UserRef.h"
#include "screens/controls/TreeElementContext.h"
#include "screens/research/TreeRoutes.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class SceneObject;
class SceneObjectType;
enum class TechnologyTreeId : int32_t;

/// A cell in the tree of technologies. Some cells contain only lines between technologies.
class TechTreeElementContext : public TreeElementContext {
    VANTREL_OBJECT(TechTreeElementContext)
public:
    IntProperty TechId;
    /// `IsBlackCrystalElement` is true if the first level of the technology costs black crystals.
    BoolProperty IsBlackCrystalElement, IsLocked;
    /// True if a quest asks the player to research this technology. The cell is then marked.
    BoolProperty IsWizardTarget;
    // Each value is true if this part of the cell's lines is highlighted. `Square` is the point where the lines of the
    // cell meet. `Long` is the vertical line through a cell without a technology.
    BoolProperty TopIsActive, BottomIsActive, LeftIsActive, RightIsActive, SquareIsActive, LongIsActive;
    /// The progress of the running research, from 0 to 1. In spite of the name, it is updated every second.
    FloatProperty ProgressStartValue;

    /// Shows a technology. Shows an empty cell if `element` is null.
    void Set(const Ref<const TreeElement>& element);
    void SetActiveLines(const TreeRoutes::Cell& lines);
    /// Returns the lines from this technology to the technologies that it requires, or null if there are none. The key
    /// is the type id of the required technology. The value lists the steps of the line from cell to cell, as values of
    /// `Direction`. For example, {Left, Top} leads to the cell on the left, and from there to the cell above.
    Dictionary<int32_t, List<int32_t>> Routes() const;
    /// Returns the technology in this cell, or null if the cell contains none.
    Ref<SceneObject> Technology(const UserReadGuard& user) const;

    void OnOpenCallback();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    Ref<const SceneObjectType> _type;
};

class TechTreeRowContext : public Context {
    VANTREL_OBJECT(TechTreeRowContext)
    Child<ContextList<TechTreeElementContext>> Elements;

    void Set(const List<Ref<const TreeElement>>& row) { Elements->Set(row); }
};

/// A tree of technologies, shown as a grid.
class TechTreeContext : public RefreshableContext {
    VANTREL_OBJECT(TechTreeContext)
public:
    TechTreeContext() = default;
    explicit TechTreeContext(TechnologyTreeId tree) : _tree(tree) {}

    Child<ContextList<TechTreeRowContext>> TechTreeRows;
    /// The index of the row to scroll to.
    IntProperty ScrollIndex;
    // The number of researched technologies and of all technologies in this tree. In spite of the names, levels aren't
    // counted.
    IntProperty DevelopedLevelsSum, AllLevelsSum;
    BoolProperty AllDeveloped;
    BoolProperty ShowBonusInfo;

    /// Makes the tree scroll to this technology at the next refresh. The technology is forgotten when the player leaves
    /// the tab.
    void SetTechnologyId(int32_t typeId) noexcept { _technologyId = typeId; }
    void RefreshStatistics(const UserReadGuard& user);
    void ResetToLastResearchedTechnology();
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
