#pragma once

#include "engine/nodes/Component.h"

namespace vantrel {

/// Shows a text in the player's language: that of its key, or of what the text element has as its text.
class UUILocalize : public Component {
    VANTREL_OBJECT(UUILocalize)
    String Key;
    String Format = "{0}";

protected:
    void WhenEnabled() override;
};

}
