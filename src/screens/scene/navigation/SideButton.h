#pragma once

#include <optional>

#include "base/Action.h"
#include "base/DateTime.h"
#include "base/List.h"
#include "services/text/FormatHelper.h"

namespace vantrel {

/// The data of a small button beside the base or in the menu (`FormType::FeaturesAgregatorForm`).
struct SideButton {
    static constexpr bool IsPlainMemory = true;

    const char* Caption;  // key of the text
    String Picture;
    Action<> OnClick;
    /// The number of new things on the screen that the button opens.
    int32_t Amount = 0;
    /// True if the button glows, because something waits that has no number. For example, the player can open a gift.
    bool IsHighlighted = false;
    std::optional<DateTime> Until = {};
    /// The next time when the button must be updated although the player's state hasn't changed, for example because an
    /// offer ends. In contrast, `Until` is the end of the countdown that the button shows.
    std::optional<DateTime> NextUpdate = {};
    /// True if the button is always beside the base, even if there is nothing new.
    bool IsPermanent = false;
    /// True if the menu has its own button for this screen. Then this button only appears beside the base.
    bool HasMenuButton = false;
    /// True if the button leads to quests or rewards. The menu shows these buttons together.
    bool IsReward = false;
    /// The level that the player has reached. It is shown beside the caption.
    int32_t Level = 0;
    /// The format of the countdown, which ends at `Until`.
    DateFormatModes TimeFormat = DateFormatModes::Single;

    /// Returns true if something new waits for the player.
    bool HasNews() const { return Amount > 0 || IsHighlighted; }
};

}
