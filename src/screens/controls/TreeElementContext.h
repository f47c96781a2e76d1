#pragma once

#include "base/TimeSpan.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class TreeElement;

/// A cell in a displayed tree of technologies, skills or abilities. A cell also draws its part of the lines between the
/// elements.
class TreeElementContext : public RefreshableContext {
    VANTREL_OBJECT(TreeElementContext)
    // True if the cell contains this part of the lines that connect it with its neighbours. `Left`, `Right`, `Top` and
    // `Bottom` are lines to one side. `Square` is the point where they meet. `Long` is a vertical line through the
    // whole cell.
    BoolProperty Left, Right, Top, Bottom;
    BoolProperty Square, Long;
    /// Selects the colour of the text. 0: normal, 1: the highest level is reached, 2: no level is reached.
    IntProperty TextColorIndex;
    BoolProperty IsDataExists, IsDeveloped, IsAvailable, IsInProgress, ShowTime;
    StringProperty Name, Level;
    StringProperty Time;      // for example "2 : 01 : 56"
    StringProperty TimeLeft;  // like `Time`, but in the short form "2h 1m"

protected:
    Ref<const TreeElement> DataElement;
    int32_t ElementLevel = 0;

    void RefreshRoutes();
    void SetTime(TimeSpan time);
    void SetTextColor(int32_t currentLevel, int32_t maxLevel);
};

}
