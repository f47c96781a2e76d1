#pragma once

#include <cstdint>

#include "base/Action.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/List.h"
#include "model/player/RewardRoom.h"
#include "model/player/UserRef.h"

/// \file
/// What the popups that show rewards are opened with.

namespace vantrel {

class GachaChestItem;
class QuestState;
class SceneObject;
class UserPrize;
class UserPromotionOffer;

/// `PopupType::LevelUpPopup`
class LevelUpState : public Object {
public:
    int32_t OldLevel;
    int32_t NewLevel;
    RewardRoom Room;    // that the stores had before
    Action<> Callback;  // when the player has seen it

    LevelUpState(int32_t oldLevel, int32_t newLevel, const RewardRoom& room = {}, Action<> callback = nullptr)
        : OldLevel(oldLevel), NewLevel(newLevel), Room(room), Callback(std::move(callback)) {}
};

/// `PopupType::QuestRewardPopup`, `PopupType::VipQuestPopup` and `PopupType::VipJoinQuestPopup`
class QuestRewardPopupState : public Object {
public:
    UserRef<vantrel::QuestState> QuestState;
    explicit QuestRewardPopupState(const UserRef<vantrel::QuestState>& quest) : QuestState(quest) {}
};

/// `PopupType::PromoGiftRewardPopup` and `PopupType::PromoGiftRewardToolTipPopup`
class PromoGiftRewardState : public Object {
public:
    UserRef<UserPromotionOffer> Offer;
    explicit PromoGiftRewardState(const UserRef<UserPromotionOffer>& offer) : Offer(offer) {}
};

/// `PopupType::ChestRewardPopup`
class ChestRewardState : public Object {
public:
    int32_t ChestIndex;  // a step of the alliance's mission
    explicit ChestRewardState(int32_t chestIndex) : ChestIndex(chestIndex) {}
};

/// `PopupType::ItemDescriptionPopup` and `PopupType::ItemDescriptionBottomTooltipPopup`, in a `TooltipState`
class ItemDescriptionState : public Object {
public:
    String Text;
    String AdditionalInformation;
    String ArticleId;  // of the help: its number, or the key of a text with it; "" for none

    ItemDescriptionState(const String& text, const String& additional, const String& article)
        : Text(text), AdditionalInformation(additional), ArticleId(article) {}
};

/// `PopupType::FlagItemsPopup`, in a `TooltipState`
class FlagItemsState : public Object {
public:
    Dictionary<int32_t, int32_t> FlagsByCategory;
    explicit FlagItemsState(const Dictionary<int32_t, int32_t>& flags) : FlagsByCategory(flags) {}
};

VANTREL_ENUM(GachaChestActivation, int32_t,
    ActivateAllChests = 0, ActivateSingleChest = 1, ActivateAllExpiredChests = 2)

/// `PopupType::GachaChestActivityPopup`: what was in chests that the player opened, or that expired.
class GachaChestActivityState : public Object {
public:
    GachaChestActivation ActivationType;
    List<Ref<GachaChestItem>> ActivatedChestItems;

    GachaChestActivityState(GachaChestActivation type, const List<Ref<GachaChestItem>>& chests)
        : ActivationType(type), ActivatedChestItems(chests) {}
};

/// `FormType::GachaChestDetailedInfoForm`: all of what was in chests.
class GachaChestDetailedInfoState : public Object {
public:
    Ref<UserPrize> Rewards;
    GachaChestActivation ActivateType{};
    GachaChestDetailedInfoState() = default;
    GachaChestDetailedInfoState(const Ref<UserPrize>& rewards, GachaChestActivation type)
        : Rewards(rewards), ActivateType(type) {}
};

/// `PopupType::BlueLightPopup`: a chest that payments have earned. Without an item the one that the player hasn't seen.
/// And `PopupType::BluelightChestRewardPopup`, which shows what is in one.
class BlueLightState : public Object {
public:
    int32_t BlackMarketItemId = 0;
    /// The player has just used it, and sees what was in it.
    bool IsOpened = false;
    Action<> CloseCallback;

    BlueLightState() = default;
    explicit BlueLightState(int32_t itemId, Action<> closeCallback = nullptr)
        : BlackMarketItemId(itemId), CloseCallback(std::move(closeCallback)) {}
};

/// `PopupType::OpenGemChestPopup`
class OpenGemChestState : public Object {
public:
    List<Ref<SceneObject>> Gems;
    int32_t ChestsCount;
    OpenGemChestState(const List<Ref<SceneObject>>& gems, int32_t chestsCount) : Gems(gems), ChestsCount(chestsCount) {}
};

/// `PopupType::SubscriptionGiftPopup`
class SubscriptionGiftState : public Object {
public:
    Ref<const UserPrize> Prize;
    Action<> OnCloseCallback;

    explicit SubscriptionGiftState(const Ref<const UserPrize>& prize, Action<> onCloseCallback = nullptr)
        : Prize(prize), OnCloseCallback(std::move(onCloseCallback)) {}
};

}
