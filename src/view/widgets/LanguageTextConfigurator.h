#pragma once

#include "engine/nodes/Component.h"
#include "engine/widgets/Text.h"
#include "services/settings/LanguageHelper.h"

namespace vantrel {

/// Changes the size, the line spacing and the wrapping of a text if the player uses one of the languages in `Settings`.
class LanguageTextConfigurator : public Component {
    VANTREL_OBJECT(LanguageTextConfigurator)
    class FontSettings : public Object {
        VANTREL_OBJECT(FontSettings)
        Language Id = Language::None;
        int32_t Size = 14;
        float LineSpacing = 1;
        bool Wraps = true;
        bool OverflowsDown = false;
    };
    Link<Text> TextComponent;
    List<Ref<FontSettings>> Settings = List<Ref<FontSettings>>::New();

protected:
    void WhenStarted() override;
};

}
