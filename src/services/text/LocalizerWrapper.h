#pragma once

#include <mutex>

#include "base/Dictionary.h"
#include "services/text/Localizer.h"

namespace vantrel {

/// The texts of one language out of the program's data, "Strings/en", and those that the server adds. Another language
/// needs another one.
class LocalizerWrapper : public Implements<Object, ILocalizator> {
public:
    explicit LocalizerWrapper(const Culture& culture);

    /// From now on everybody speaks the player's language, or his device's before he is known. `texts` are the
    /// server's.
    static void Install(const Dictionary<String, String>& texts);

    /// By the two letters of a language; one without texts throws. For the main thread.
    void Init(const String& fileName);
    /// Replaces those of equal keys.
    void AppendStrings(const Dictionary<String, String>& texts);

    Ref<ILocalizationPolicy> NotFoundPolicy() const override;
    void SetNotFoundPolicy(Ref<ILocalizationPolicy> policy) override;
    String Locale() const override;
    String Localize(const String& key) override;
    using ILocalizator::Localize;
    const Culture& CurrentCulture() const override { return _culture; }

    /// One "key=text" a line, the last one counts; "\n" in a text breaks the line, "//" at the start is a comment.
    static Dictionary<String, String> Parse(std::string_view file);

protected:
    String LocalizeAll(const String& key, const FormatArg* args, size_t count) override;

private:
    const Culture& _culture;
    mutable std::mutex _mutex;  // of all below
    Ref<ILocalizationPolicy> _policy;
    Dictionary<String, String> _texts;
    String _locale;
};

}
