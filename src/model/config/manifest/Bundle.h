#pragma once

#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

/// An object in a bundle, for example a texture.
class Asset : public Object {
    VANTREL_OBJECT(Asset)
    VANTREL_NESTED_ENUM(Types, int32_t, EngineObject = 0, Texture = 1, Scene = 2, Sprite = 3)

    class Size : public Object {
        VANTREL_OBJECT(Size)
        int32_t Width = 0;
        int32_t Height = 0;
        bool Equals(const Object& other) const override;
        int32_t GetHashCode() const override { return Width * 397 ^ Height; }
    };
    class AdditionalInfo : public Object {
        VANTREL_OBJECT(AdditionalInfo)
        Ref<Size> ExpectedSize;
        bool Equals(const Object& other) const override;
        int32_t GetHashCode() const override { return ExpectedSize ? ExpectedSize->GetHashCode() : 0; }
    };

    String Name;
    Types Type = Types::EngineObject;
    Ref<AdditionalInfo> Info;

    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override;
};

/// A language in which a bundle exists, and the version of this translation.
class LocaleInfo : public Object {
    VANTREL_OBJECT(LocaleInfo)
    String Locale;
    int32_t Version = 0;
    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override;
};

/// A file that the game downloads. It contains assets, for example textures and scenes.
class Bundle : public Object {
    VANTREL_OBJECT(Bundle)
    VANTREL_NESTED_ENUM(Groups, int32_t, Standard = 0, Animation = 1, Sound = 2, News = 3)

    Groups Group = Groups::Standard;
    String Name;
    int32_t Version = 0;
    int32_t Priority = 0;
    List<Ref<Asset>> Assets;
    List<Ref<LocaleInfo>> Locales;
    List<String> ParentBundles;  // the bundles that this one requires

    bool IsLocalized() const noexcept { return !Locales.IsNullOrEmpty(); }
    bool LocaleExists(const String& locale) const;

    String ToString() const override;
    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override;
};

}
