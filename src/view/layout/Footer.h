#pragma once

#include "engine/layout/LayoutGroup.h"

namespace vantrel {

/// What stays at the lower edge of a scroll view: buttons share a row, whatever else is there has one of its own. The
/// scrolled content ends above it. Without anything to show it takes no room.
class Footer : public LayoutGroup {
    VANTREL_OBJECT(Footer)
public:
    float Spacing = 20;
    /// Of its rows, however wide the screen is.
    float MaxWidth = 1000;

    void Measure(int32_t axis) override;
    void Place(int32_t axis) override;

protected:
    void EachFrameLate() override;

private:
    struct Row {
        size_t first = 0, end = 0;
    };
    std::vector<Row> Rows() const;
    float HeightOf(const Row& row) const;

    int32_t _height = 0;  // that the content leaves free
};

}
