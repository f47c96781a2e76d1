#pragma once

// The game doesn't use this class.

#include "engine/nodes/Component.h"
#include "engine/widgets/Text.h"
#include "services/settings/LanguageHelper.h"

namespace vantrel {

/// Changes the look of a text for certain languages. For example, a language with long words can get a smaller font.
/// `Settings` contains the size, the line spacing and the wrapping for each of these languages.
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
