#pragma once

#include <optional>

#include "base/List.h"
#include "base/Ref.h"

namespace vantrel {

class EffectItem;
class TemporarySkin;
class UserPromotionOffer;
class UserReadGuard;

/// A look of the base that lasts for a while, as the player sees it.
struct TempSkin {
    static constexpr bool IsPlainMemory = true;

    Ref<const TemporarySkin> Skin;
    int32_t Count = 0;  // that he has for later
    bool IsActive = false;
    bool HasBankOffer = false;
};

class TemporarySectorSkinHelper {
public:
    /// The one in use, those for later, and those that last for more than a day and may come with an offer.
    static List<TempSkin> GetSkins(const UserReadGuard& user);
    /// Those for later.
    static List<TempSkin> GetBoughtSkins(const UserReadGuard& user);

    /// An offer with a skin of that type; null when there is none.
    static Ref<UserPromotionOffer> FindOffer(const UserReadGuard& user, int32_t skinTypeId);
    /// Not while he has one.
    static bool CanBuy(const UserReadGuard& user, int32_t skinTypeId);
    /// Shows it in the bank.
    static void OpenOffer(int32_t skinTypeId);

    /// Which of the pictures "Look0" to "Look6" shows a skin: there are fewer of them than skins.
    static int32_t GetLook(int32_t skinTypeId) noexcept { return skinTypeId % LooksCount; }
    static constexpr int32_t LooksCount = 7;

    /// What a skin brings is told with it, not among the effects that run.
    static bool IsBroughtBySkin(const EffectItem& effect);
    static void OpenTemporarySkinInfoForm(const Ref<const TemporarySkin>& skin);
};

}
