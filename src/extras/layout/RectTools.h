/*
 * Merges two signals, the rectangle callback and a check in each frame, into one notice without
 * arguments. Subscribers read the new size through the accessors.
 */
#pragma once

#include "engine/layout/RectTransform.h"
#include "viewmodel/events/Notice.h"

namespace vantrel {

/// Reports when the rectangle of its node changes or moves.
class RectOnChangeNotifier : public Component {
    VANTREL_OBJECT(RectOnChangeNotifier)
    Notice<> Changed;

    const RectTransform& Rectangle() const { return *RectTransform::Of(Node().Get()); }
    float Width() const { return Rectangle().Width(); }
    float Height() const { return Rectangle().Height(); }
    Vector2 Size() const { return Rectangle().Size(); }

protected:
    void WhenRectangleChanged() override { ReportChange(); }
    void EachFrame() override;

private:
    // Clears the changed flag after raising `Changed`, so that `EachFrame` doesn't report the same
    // change again.
    void ReportChange();
};

}
