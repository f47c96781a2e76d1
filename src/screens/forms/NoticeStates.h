#pragma once

#include <optional>

#include "base/DateTime.h"
#include "model/market/UserPromotionOffer.h"
#include "model/player/UserRef.h"
#include "viewmodel/PopupContext.h"

/// \file
/// What the popups are opened with that tell the player of something by themselves.

namespace vantrel {

class GlobalMessage;

/// `PopupType::ServiceMessagePopup`: the game will stop for a while, at `Message->ActiveTo`.
class ServiceMessageState : public Object {
public:
    const Ref<GlobalMessage> Message;
    explicit ServiceMessageState(Ref<GlobalMessage> message) : Message(std::move(message)) {}
};

/// `PopupType::TimerPopup`: for what the player has to wait until then.
class TimerState : public Implements<Object, IDeadlineState> {
public:
    const String Message;

    TimerState(String message, DateTime deadline) : Message(std::move(message)), _deadline(deadline) {}
    std::optional<DateTime> Deadline() const override { return _deadline; }

private:
    const DateTime _deadline;
};

/// `PopupType::TriggerPopup`: an offer that fits to what has happened to the player.
class TriggerState : public Object {
public:
    const UserRef<UserPromotionOffer> Offer;
    explicit TriggerState(const UserRef<UserPromotionOffer>& offer) : Offer(offer) {}
};

/// `PopupType::OpenedFeaturePopup`: what the player has with the level that he just reached.
class OpenedFeatureState : public Object {
public:
    const int32_t PlayerLevel;
    explicit OpenedFeatureState(int32_t playerLevel) : PlayerLevel(playerLevel) {}
};

}
