#pragma once

#include <cstdint>

#include "base/Action.h"
#include "model/player/UserRef.h"

/// \file
/// What the popups that show rewards are opened with.

namespace vantrel {

class QuestState;
class UserPromotionOffer;

/// `PopupType::LevelUpPopup`
class LevelUpState : public Object {
public:
    int32_t OldLevel;
    int32_t NewLevel;
    Action<> Callback;  // when the player has seen it

    LevelUpState(int32_t oldLevel, int32_t newLevel, Action<> callback = nullptr)
        : OldLevel(oldLevel), NewLevel(newLevel), Callback(std::move(callback)) {}
};

/// `PopupType::QuestRewardPopup`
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

}
