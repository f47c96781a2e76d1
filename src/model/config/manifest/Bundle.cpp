#include "model/config/manifest/Bundle.h"

#include <algorithm>

#include "base/Register.h"
#include "base/text/Format.h"

namespace vantrel {

VANTREL_TYPE(Asset::Size, Object,
    FIELD(Width, "w"),
    FIELD(Height, "h"))
VANTREL_TYPE(Asset::AdditionalInfo, Object,
    FIELD(ExpectedSize, "s"))
VANTREL_TYPE(Asset, Object,
    FIELD(Name, "n"),
    FIELD(Type, "t"),
    FIELD(Info, "i"))
VANTREL_TYPE(LocaleInfo, Object,
    FIELD(Locale, "l"),
    FIELD(Version, "v"))
VANTREL_TYPE(Bundle, Object,
    FIELD(Group, "g"),
    FIELD(Name, "n"),
    FIELD(Version, "v"),
    FIELD(Priority, "p"),
    FIELD(Assets, "a"),
    FIELD(Locales, "d"),
    FIELD(ParentBundles, "do"))

namespace {

/// Returns true if both lists are null, or if their elements are equal.
template <class T>
bool SequenceEquals(const List<T>& a, const List<T>& b) {
    if (a.IsNull() || b.IsNull()) return a.IsNull() == b.IsNull();
    const auto left = a.Span(), right = b.Span();
    return std::equal(left.begin(), left.end(), right.begin(), right.end(),
                      [](const T& x, const T& y) { return AreEqual(x, y); });
}

}

bool Asset::Size::Equals(const Object& other) const {
    const auto* size = dynamic_cast<const Size*>(&other);
    return size && size->Width == Width && size->Height == Height;
}

bool Asset::AdditionalInfo::Equals(const Object& other) const {
    const auto* info = dynamic_cast<const AdditionalInfo*>(&other);
    return info && AreEqual(info->ExpectedSize, ExpectedSize);
}

bool Asset::Equals(const Object& other) const {
    const auto* asset = dynamic_cast<const Asset*>(&other);
    return asset && asset->Name == Name && asset->Type == Type && AreEqual(asset->Info, Info);
}

int32_t Asset::GetHashCode() const { return static_cast<int32_t>(HashOf(Name)) * 397 ^ static_cast<int32_t>(Type); }

bool LocaleInfo::Equals(const Object& other) const {
    const auto* info = dynamic_cast<const LocaleInfo*>(&other);
    return info && info->Locale == Locale && info->Version == Version;
}

int32_t LocaleInfo::GetHashCode() const { return static_cast<int32_t>(HashOf(Locale)) * 397 ^ Version; }

bool Bundle::LocaleExists(const String& locale) const {
    return !locale.IsNull() && IsLocalized() &&
           Locales.Any([&](const auto& known) { return String::EqualsIgnoreCase(known->Locale, locale); });
}

String Bundle::ToString() const {
    return Format("Bundle '{0}'[v{1}], {2} assets, {3} parents", Name, Version, Assets ? Assets.Count() : 0,
                  ParentBundles ? ParentBundles.Count() : 0);
}

bool Bundle::Equals(const Object& other) const {
    const auto* bundle = dynamic_cast<const Bundle*>(&other);
    return bundle && bundle->Group == Group && bundle->Name == Name && bundle->Priority == Priority &&
           bundle->Version == Version && SequenceEquals(bundle->Assets, Assets) &&
           SequenceEquals(bundle->Locales, Locales) && SequenceEquals(bundle->ParentBundles, ParentBundles);
}

int32_t Bundle::GetHashCode() const { return static_cast<int32_t>(HashOf(Name)) * 397 ^ Version; }

}
