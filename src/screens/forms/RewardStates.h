#pragma once

#include <cstdint>

#include "base/Action.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/List.h"
#include "model/player/RewardRoom.h"
#include "model/player/UserRef.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

/// \file
/// Parameters for popups that show rewards.

namespace vantrel {

class GachaChestItem;
class QuestState;
class SceneObject;
class UserPrize;
class UserPromotionOffer;

/// Opens the popup that shows the rewards for a new player level.
class LevelUpState : public StateFor<PopupType::LevelUpPopup> {
public:
    int32_t OldLevel;
    int32_t NewLevel;
    RewardRoom Room;    // free space in the stores before the reward
    Action<> Callback;  // called when the popup closes

    LevelUpState(int32_t oldLevel, int32_t newLevel, const RewardRoom& room = {}, Action<> callback = nullptr)
        : OldLevel(oldLevel), NewLevel(newLevel), Room(room), Callback(std::move(callback)) {}
};

/// Parameters for opening `PopupType::QuestRewardPopup`, `PopupType::VipQuestPopup` and `PopupType::VipJoinQuestPopup`.
/// All of them show the reward of a quest.
class QuestRewardPopupState : public Object {
public:
    UserRef<vantrel::QuestState> QuestState;
    explicit QuestRewardPopupState(const UserRef<vantrel::QuestState>& quest) : QuestState(quest) {}
};

/// Parameters for opening `PopupType::PromoGiftRewardPopup` and `PopupType::PromoGiftRewardToolTipPopup`. Both show an
/// offer that costs nothing.
class PromoGiftRewardState : public Object {
public:
    UserRef<UserPromotionOffer> Offer;
    explicit PromoGiftRewardState(const UserRef<UserPromotionOffer>& offer) : Offer(offer) {}
};

/// Opens the popup that shows the reward for a step of the alliance's mission.
class ChestRewardState : public StateFor<PopupType::ChestRewardPopup> {
public:
    int32_t ChestIndex;  // index of the step in the alliance's mission
    explicit ChestRewardState(int32_t chestIndex) : ChestIndex(chestIndex) {}
};

/// Parameters for opening `PopupType::ItemDescriptionPopup` and `PopupType::ItemDescriptionBottomTooltipPopup`. Both
/// are tooltips, so put this object into `TooltipState::Content`.
class ItemDescriptionState : public Object {
public:
    String Text;
    String AdditionalInformation;
    String ArticleId;  // help article: its number, or the key of a text that contains the number, or ""

    ItemDescriptionState(const String& text, const String& additional, const String& article)
        : Text(text), AdditionalInformation(additional), ArticleId(article) {}
};

/// Opens the popup that shows how many flags of each kind the player's alliance has won or lost in a battle. The popup
/// is a tooltip, so put this object into `TooltipState::Content`.
class FlagItemsState : public StateFor<PopupType::FlagItemsPopup> {
public:
    /// The number of flags by category, which depends on the value of a flag. Negative numbers are lost flags.
    Dictionary<int32_t, int32_t> FlagsByCategory;
    explicit FlagItemsState(const Dictionary<int32_t, int32_t>& flags) : FlagsByCategory(flags) {}
};

VANTREL_ENUM(GachaChestActivation, int32_t,
    ActivateAllChests = 0, ActivateSingleChest = 1, ActivateAllExpiredChests = 2)

/// Opens the popup that shows the content of chests that the player has opened. It also opens when the player's chests
/// have expired and were removed.
class GachaChestActivityState : public StateFor<PopupType::GachaChestActivityPopup> {
public:
    GachaChestActivation ActivationType;
    List<Ref<GachaChestItem>> ActivatedChestItems;

    GachaChestActivityState(GachaChestActivation type, const List<Ref<GachaChestItem>>& chests)
        : ActivationType(type), ActivatedChestItems(chests) {}
};

/// Opens the screen that lists the complete content of chests.
class GachaChestDetailedInfoState : public StateFor<FormType::GachaChestDetailedInfoForm> {
public:
    Ref<UserPrize> Rewards;
    GachaChestActivation ActivateType{};
    GachaChestDetailedInfoState() = default;
    GachaChestDetailedInfoState(const Ref<UserPrize>& rewards, GachaChestActivation type)
        : Rewards(rewards), ActivateType(type) {}
};

/// Parameters for opening `PopupType::BlueLightPopup` or `PopupType::BluelightChestRewardPopup`. Both show a chest that
/// the player has earned by spending money in the shop.
class BlueLightState : public Object {
public:
    /// The chest to show. If 0, `BlueLightPopup` shows the next chest that the player hasn't seen yet.
    int32_t BlackMarketItemId = 0;
    /// True if the player has just opened the chest. The popup then shows its content.
    bool IsOpened = false;
    Action<> CloseCallback;

    BlueLightState() = default;
    explicit BlueLightState(int32_t itemId, Action<> closeCallback = nullptr)
        : BlackMarketItemId(itemId), CloseCallback(std::move(closeCallback)) {}
};

/// Opens the popup that shows the gems from opened chests.
class OpenGemChestState : public StateFor<PopupType::OpenGemChestPopup> {
public:
    List<Ref<SceneObject>> Gems;
    int32_t ChestsCount;
    OpenGemChestState(const List<Ref<SceneObject>>& gems, int32_t chestsCount) : Gems(gems), ChestsCount(chestsCount) {}
};

/// Opens the popup that shows the gifts of a subscription.
class SubscriptionGiftState : public StateFor<PopupType::SubscriptionGiftPopup> {
public:
    Ref<const UserPrize> Prize;
    Action<> OnCloseCallback;

    explicit SubscriptionGiftState(const Ref<const UserPrize>& prize, Action<> onCloseCallback = nullptr)
        : Prize(prize), OnCloseCallback(std::move(onCloseCallback)) {}
};

}
