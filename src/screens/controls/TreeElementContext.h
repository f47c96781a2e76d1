#pragma once

#include "base/TimeSpan.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class TreeElement;

/// A cell in a drawn tree of technologies, skills or abilities, with the pieces of the lines between them.
class TreeElementContext : public RefreshableContext {
    VANTREL_OBJECT(TreeElementContext)
    // A line comes in from there.
    BoolProperty Left, Right, Top, Bottom;
    BoolProperty Square, Long;
    /// 0: usual, 1: the last level is reached, 2: none is.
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
