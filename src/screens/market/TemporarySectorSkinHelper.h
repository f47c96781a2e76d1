#pragma once

#include <optional>

#include "base/List.h"
#include "base/Ref.h"

namespace vantrel {

class EffectItem;
class TemporarySkin;
class UserPromotionOffer;
class UserReadGuard;

/// A temporary skin for the player's base.
struct TempSkin {
    static constexpr bool IsPlainMemory = true;

    Ref<const TemporarySkin> Skin;
    int32_t Count = 0;  // number of stored skins
    bool IsActive = false;
    bool HasBankOffer = false;
};

class TemporarySectorSkinHelper {
public:
    /// Returns the active skin, then the skins that the player has stored, then all other temporary skins.
    static List<TempSkin> GetSkins(const UserReadGuard& user);
    /// Returns the skins that the player has stored and can put on later.
    static List<TempSkin> GetBoughtSkins(const UserReadGuard& user);

    /// Returns an offer that contains this skin, or null.
    static Ref<UserPromotionOffer> FindOffer(const UserReadGuard& user, int32_t skinTypeId);
    /// Returns false if the player already has a skin of this type.
    static bool CanBuy(const UserReadGuard& user, int32_t skinTypeId);
    /// Opens the offer in the shop that contains this skin.
    static void OpenOffer(int32_t skinTypeId);

    /// Returns the number of the skin's picture, from "Look0" to "Look6". Several skins share a picture.
    static int32_t GetLook(int32_t skinTypeId) noexcept { return skinTypeId % LooksCount; }
    static constexpr int32_t LooksCount = 7;

    /// Returns true if the effect comes from a skin. Such effects are shown with the skin and not in the list of active
    /// effects.
    static bool IsBroughtBySkin(const EffectItem& effect);
    static void OpenTemporarySkinInfoForm(const Ref<const TemporarySkin>& skin);
};

}
