#pragma once

#include <span>

#include "model/heroes/EffectInfo.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "screens/rewards/TrophyItemData.h"

namespace vantrel {

/// Describes how one type of reward is shown.
struct TrophyKind {
    TrophyTypes Type;
    BlackMarketItemTypeId Items;  // the type of items that give this reward, or
    EffectTypeId Effect;          // the effect of the items that give this reward
    const char* Picture;          // name of a picture in `Pictures/Rewards`
    const char* Description;
    int32_t Weight;

    constexpr TrophyKind(TrophyTypes type, const char* picture, const char* description,
                         int32_t weight = 0)
        : TrophyKind(type, BlackMarketItemTypeId::ItemsWithoutData, picture, description, weight) {}
    constexpr TrophyKind(TrophyTypes type, BlackMarketItemTypeId items, const char* picture, const char* description,
                         int32_t weight = 0)
        : Type(type),
          Items(items),
          Effect(EffectTypeId::None),
          Picture(picture),
          Description(description),
          Weight(weight) {}
    constexpr TrophyKind(TrophyTypes type, EffectTypeId effect, const char* picture, const char* description,
                         int32_t weight = 0)
        : Type(type),
          Items(BlackMarketItemTypeId::EffectItems),
          Effect(effect),
          Picture(picture),
          Description(description),
          Weight(weight) {}

    static std::span<const TrophyKind> All() noexcept;
    static const TrophyKind& Of(TrophyTypes type);
    /// Returns how a reward with this item is shown, or null if it has no icon.
    static const TrophyKind* Of(const BlackMarketItem& item);
    /// Returns the position among types with the same weight.
    int32_t OrderAmongEqualWeights() const noexcept;

    // The following functions are about a single reward of this type. `id` is the id of the resource or item.

    /// Returns `Picture`, unless this reward has its own picture.
    const char* PictureOf(int32_t id) const;
    /// Returns the key of the localized name.
    String NameKey(int32_t id) const;
    /// Returns the key of the description. The text has two placeholders. The first one is for the strength, or for the
    /// name if there is no strength. The second one is for the duration.
    String DescriptionKey(int32_t id) const;
    /// Returns the number by which the icons of a reward are sorted. Smaller numbers come first, but icons with the
    /// number 0 come last. `id` is the id of the resource or item.
    int32_t WeightOf(int32_t id) const;
};

}
