#pragma once

#include <mutex>

#include "base/Dictionary.h"
#include "services/text/Localizer.h"

namespace vantrel {

/// The texts of one language. They come from the file "Strings/en" (for English) in the program's data and from the
/// server. Create a new object for another language.
class LocalizerWrapper : public Implements<Object, ILocalizer> {
public:
    explicit LocalizerWrapper(const Culture& culture);

    /// Installs the language of the player, or of the device if no player is known yet. Texts that aren't translated
    /// into this language are in English. `texts` are additional texts from the server.
    static void Install(const Dictionary<String, String>& texts);

    /// Loads the texts. `fileName` is the two-letter code of the language. Throws if there are no texts for it. Call
    /// this on the main thread.
    void Init(const String& fileName);
    /// Adds texts. Existing texts with the same keys are replaced.
    void AppendStrings(const Dictionary<String, String>& texts);

    Ref<ILocalizationPolicy> NotFoundPolicy() const override;
    void SetNotFoundPolicy(Ref<ILocalizationPolicy> policy) override;
    String Locale() const override;
    String Localize(const String& key) override;
    using ILocalizer::Localize;
    const Culture& CurrentCulture() const override { return _culture; }

    /// Parses a file with a "key=text" entry in each line. If a key occurs twice, the last entry counts. "\n" in a text
    /// is a line break. Lines that start with "//" are comments.
    static Dictionary<String, String> Parse(std::string_view file);

protected:
    String LocalizeAll(const String& key, const FormatArg* args, size_t count) override;

private:
    const Culture& _culture;
    mutable std::mutex _mutex;  // protects the fields below
    Ref<ILocalizationPolicy> _policy;
    Dictionary<String, String> _texts;
    String _locale;
};

}
