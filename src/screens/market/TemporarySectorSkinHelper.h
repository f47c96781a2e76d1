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
    int32_t Count = 0;  // how many the player owns but hasn't used yet
    bool IsActive = false;
    bool HasBankOffer = false;
};

class TemporarySectorSkinHelper {
public:
    /// Returns the active skin first, then the skins that the player owns but hasn't used yet, and then other temporary
    /// skins.
    static List<TempSkin> GetSkins(const UserReadGuard& user);
    /// Returns the skins that the player owns but hasn't used yet.
    static List<TempSkin> GetBoughtSkins(const UserReadGuard& user);

    /// Returns an offer that contains this skin, or null.
    static Ref<UserPromotionOffer> FindOffer(const UserReadGuard& user, int32_t skinTypeId);
    /// Returns true if an offer in the shop contains this skin, and the player has use for it. Returns false if the
    /// player already owns such a skin, or if any temporary skin is active now.
    static bool CanBuy(const UserReadGuard& user, int32_t skinTypeId);
    /// Opens the offer in the shop that contains this skin.
    static void OpenOffer(int32_t skinTypeId);

    /// The pictures of skins are called "Look0" to "Look6". Returns the number of this skin's picture. Several skins
    /// share a picture.
    static int32_t GetLook(int32_t skinTypeId) noexcept { return skinTypeId % LooksCount; }
    static constexpr int32_t LooksCount = 7;

    /// Returns true if the effect comes from a skin. Such effects are shown with the skin and not in the list of active
    /// effects.
    static bool IsBroughtBySkin(const EffectItem& effect);
    static void OpenTemporarySkinInfoForm(const Ref<const TemporarySkin>& skin);
};

}
