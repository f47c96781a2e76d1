#pragma once

#include "base/DateTime.h"
#include "base/Exception.h"
#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"
#include "base/text/Format.h"

namespace vantrel {

/// Decides what is shown if a key has no text.
class ILocalizationPolicy : public Interface {
public:
    virtual String OnKeyNotFoundHandler(const String& key) = 0;
};

class LocalizationPolicyEmptyString final : public Implements<Object, ILocalizationPolicy> {
public:
    String OnKeyNotFoundHandler(const String&) override { return ""; }
};

class LocalizationPolicyThrowException final : public Implements<Object, ILocalizationPolicy> {
public:
    String OnKeyNotFoundHandler(const String& key) override;
};

class LocalizationKeyNotFound : public InvalidOperationException {
public:
    explicit LocalizationKeyNotFound(String key);
    const String& Key() const noexcept { return _key; }
    VANTREL_EXCEPTION("Assets.Core.Model.Common.Localization.LocalizationKeyNotFound")

private:
    String _key;
};

/// The texts of one language. They have keys such as "forms-unitInfo-unitKindRobots".
class ILocalizer : public Interface {
public:
    virtual Ref<ILocalizationPolicy> NotFoundPolicy() const = 0;
    /// Sets the policy that decides what is shown for keys without a text. Throws if it is null.
    virtual void SetNotFoundPolicy(Ref<ILocalizationPolicy> policy) = 0;
    /// Returns the name of the language, such as "en".
    virtual String Locale() const = 0;
    virtual String Localize(const String& key) = 0;
    /// Returns the text for the key, filled with the arguments.
    template <class First, class... Rest>
    String Localize(const String& key, const First& first, const Rest&... rest) {
        const FormatArg all[] = {FormatArg(first), FormatArg(rest)...};
        return LocalizeAll(key, all, 1 + sizeof...(rest));
    }
    /// Returns the culture for date and number formats.
    virtual const Culture& CurrentCulture() const = 0;

protected:
    virtual String LocalizeAll(const String& key, const FormatArg* args, size_t count) = 0;
};

/// Gives access to the texts of the current language. The start of the program installs the language. It is replaced
/// when the player selects another one.
class Localizer {
public:
    /// Returns the texts of the current language, or null before a language is installed.
    static Ref<ILocalizer> Instance();
    static void Init(Ref<ILocalizer> implementation);
    /// Returns the text for the key. If no language is installed yet, returns the key itself.
    static String SafeLocalize(const String& key);

    // Functions that convert the server's time to the device's time zone and format it for the player. `timeFormat` and
    // `dateFormat` can add a text around the time or date. For example, "({0})" adds brackets. Null adds nothing.
    static String GetLocalDateTimeString(DateTime time, bool addSeconds, std::string_view separator,
                                         const String& timeFormat = nullptr, const String& dateFormat = nullptr);
    /// Returns the time of day in the format `pattern`, such as "HH:mm", or in the language's usual format if it is
    /// null.
    static String GetLocalTimeString(DateTime time, bool addSeconds, const String& pattern = nullptr);
    static String GetLocalDateString(DateTime time, const String& format = nullptr);

    static bool IsRussian() { return HasLocale("ru_RU"); }
    static bool IsEnglish() { return HasLocale("en_US"); }
    static bool IsJapan() { return HasLocale("ja"); }

private:
    static bool HasLocale(std::string_view locale);
};

}
