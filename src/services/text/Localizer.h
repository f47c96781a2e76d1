#pragma once

#include "base/DateTime.h"
#include "base/Exception.h"
#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"
#include "base/text/Format.h"

namespace vantrel {

/// What is shown for a key that has no text.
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

/// The texts of one language, by keys as "forms-unitInfo-unitKindRobots".
class ILocalizator : public Interface {
public:
    virtual Ref<ILocalizationPolicy> NotFoundPolicy() const = 0;
    /// Throws when it is absent.
    virtual void SetNotFoundPolicy(Ref<ILocalizationPolicy> policy) = 0;
    /// As "en_US".
    virtual String Locale() const = 0;
    virtual String Localize(const String& key) = 0;
    /// The text is a composite format for the arguments.
    template <class First, class... Rest>
    String Localize(const String& key, const First& first, const Rest&... rest) {
        const FormatArg all[] = {FormatArg(first), FormatArg(rest)...};
        return LocalizeAll(key, all, 1 + sizeof...(rest));
    }
    /// Whose date and number formats go with the texts.
    virtual const Culture& CurrentCulture() const = 0;

protected:
    virtual String LocalizeAll(const String& key, const FormatArg* args, size_t count) = 0;
};

/// Where all texts come from, asked by `Localized`. The shell installs the language, and another one when the player
/// changes it.
class Localizer {
public:
    /// Null before the start has come that far.
    static Ref<ILocalizator> Instance();
    static void Init(Ref<ILocalizator> implementation);
    /// The key itself when there is no language yet.
    static String SafeLocalize(const String& key);

    // Times of the server as the player reads them, in the device's time zone. The formats have a place for the text,
    // "({0})"; absent ones leave it as it is.
    static String GetLocalDateTimeString(DateTime time, bool addSeconds, std::string_view separator,
                                         const String& timeFormat = nullptr, const String& dateFormat = nullptr);
    /// A pattern as "HH:mm" goes before the language's own.
    static String GetLocalTimeString(DateTime time, bool addSeconds, const String& pattern = nullptr);
    static String GetLocalDateString(DateTime time, const String& format = nullptr);

    static bool IsRussian() { return HasLocale("ru_RU"); }
    static bool IsEnglish() { return HasLocale("en_US"); }
    static bool IsJapan() { return HasLocale("ja"); }

private:
    static bool HasLocale(std::string_view locale);
};

}
