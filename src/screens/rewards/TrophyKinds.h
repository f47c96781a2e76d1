#pragma once

#include <span>

#include "model/heroes/EffectInfo.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "screens/rewards/TrophyItemData.h"

namespace vantrel {

/// What is special about each kind of reward.
struct TrophyKind {
    TrophyTypes Type;
    BlackMarketItemTypeId Items;  // given by items of that type,
    EffectTypeId Effect;          // or by those with that effect
    const char* Picture;          // in `Pictures/Rewards`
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
    /// Null for an item that isn't shown.
    static const TrophyKind* Of(const BlackMarketItem& item);
    /// Kinds with the same weight stand in this order.
    int32_t Place() const noexcept;

    // Of one reward of this kind, by the id of the resource, item or whatever it is.

    /// As `Picture`, but some have their own.
    const char* PictureOf(int32_t id) const;
    /// Key of a text.
    String NameKey(int32_t id) const;
    /// The text has places for a strength, or a name where there is none, and for a time.
    String DescriptionKey(int32_t id) const;
    /// The smallest comes first, 0 last.
    int32_t WeightOf(int32_t id) const;
};

}
