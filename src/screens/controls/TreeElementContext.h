#pragma once

#include "base/TimeSpan.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class TreeElement;

/// A cell in a displayed tree of technologies, skills or abilities. A cell also draws its part of the lines between the
/// elements.
class TreeElementContext : public RefreshableContext {
    VANTREL_OBJECT(TreeElementContext)
    // True if a line enters the cell from this side.
    BoolProperty Left, Right, Top, Bottom;
    BoolProperty Square, Long;
    /// 0: normal, 1: the highest level is reached, 2: no level is reached.
    IntProperty TextColorIndex;
    BoolProperty IsDataExists, IsDeveloped, IsAvailable, IsInProgress, ShowTime;
    StringProperty Name, Level, Time;

protected:
    Ref<const TreeElement> DataElement;
    int32_t ElementLevel = 0;

    void RefreshRoutes();
    void SetTime(TimeSpan time);
    void SetTextColor(int32_t currentLevel, int32_t maxLevel);
};

}
