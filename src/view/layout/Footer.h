#pragma once

#include "engine/layout/LayoutGroup.h"

namespace vantrel {

/// The area at the lower edge of a scroll view. Neighbouring buttons share a row. Other elements have their own rows.
/// The scrolled content ends above the footer. An empty footer takes no space.
class Footer : public LayoutGroup {
    VANTREL_OBJECT(Footer)
public:
    float Spacing = 20;
    /// The maximum width of the rows.
    float MaxWidth = 1000;

    void Measure(int32_t axis) override;
    void Place(int32_t axis) override;

private:
    struct Row {
        size_t first = 0, end = 0;
    };
    std::vector<Row> Rows() const;
    float HeightOf(const Row& row) const;
    void ReserveSpace();

    int32_t _reservedHeight = 0;  // the space that the content leaves free for the footer
};

}
