/*
 * Gives tests short ways to build trees of rectangles, where a rectangle without a parent becomes
 * a root.
 */
#pragma once

#include "engine/EngineFixture.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {

/// A test that creates nodes with rectangles.
class RectFixture : public EngineFixture {
protected:
    static Link<RectTransform> AddRect(const String& name, const Link<RectTransform>& parent = nullptr,
                                       Vector2 size = {100, 100}) {
        const auto rect = SceneNode::Create(name, parent ? parent->Node() : nullptr)->Add<RectTransform>();
        rect->SetSizeDelta(size);
        return rect;
    }
    // Ties the corners to those of the parent and clears the size and offset, so nothing remains
    // of the size that AddRect gave.
    static void Stretch(const Link<RectTransform>& rect) {
        rect->SetAnchorMin({0, 0});
        rect->SetAnchorMax({1, 1});
        rect->SetSizeDelta({0, 0});
        rect->SetAnchoredPosition({0, 0});
    }
};

}
