#pragma once

#include <optional>

#include "base/DateTime.h"
#include "model/market/UserPromotionOffer.h"
#include "model/player/UserRef.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

/// \file
/// Parameters for popups that open without being requested by the player.

namespace vantrel {

class GlobalMessage;

/// Opens the popup that announces maintenance, during which the servers are down. The message expires when the
/// maintenance starts, so `Message->ActiveTo` is the start.
class ServiceMessageState : public StateFor<PopupType::ServiceMessagePopup> {
public:
    const Ref<GlobalMessage> Message;
    explicit ServiceMessageState(Ref<GlobalMessage> message) : Message(std::move(message)) {}
};

/// Opens the popup that shows how long the player has to wait for something.
class TimerState : public Implements<StateFor<PopupType::TimerPopup>, IDeadlineState> {
public:
    const String Message;

    TimerState(String message, DateTime deadline) : Message(std::move(message)), _deadline(deadline) {}
    std::optional<DateTime> Deadline() const override { return _deadline; }

private:
    const DateTime _deadline;
};

/// Opens the popup that shows an offer that matches a recent event in the game.
class TriggerState : public StateFor<PopupType::TriggerPopup> {
public:
    const UserRef<UserPromotionOffer> Offer;
    explicit TriggerState(const UserRef<UserPromotionOffer>& offer) : Offer(offer) {}
};

/// Opens the popup that announces one important feature that the player has unlocked by reaching `PlayerLevel`.
class OpenedFeatureState : public StateFor<PopupType::OpenedFeaturePopup> {
public:
    const int32_t PlayerLevel;
    explicit OpenedFeatureState(int32_t playerLevel) : PlayerLevel(playerLevel) {}
};

}
