#pragma once

#include <optional>

#include "base/Action.h"
#include "base/DateTime.h"
#include "base/List.h"
#include "services/text/FormatHelper.h"

namespace vantrel {

/// What a small button beside the sector, or behind "More", tells and opens.
struct SideButton {
    static constexpr bool IsPlainMemory = true;

    const char* Caption;  // a key
    String Picture;
    Action<> OnClick;
    /// What waits behind it.
    int32_t Amount = 0;
    /// The player should look at it.
    bool IsHighlighted = false;
    std::optional<DateTime> Until = {};
    /// When it is to be made anew, if that is earlier.
    std::optional<DateTime> Change = {};
    /// It stands beside the sector whether something waits there or not.
    bool IsPermanent = false;
    /// "More" leads there by another button as well.
    bool IsFeature = false;
    /// That he has reached there; told beside the caption.
    int32_t Level = 0;
    /// How the time until then is told.
    DateFormatModes TimeFormat = DateFormatModes::Single;

    /// Something is to be done or taken there.
    bool HasNews() const { return Amount > 0 || IsHighlighted; }
};

}
