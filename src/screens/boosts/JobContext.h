#pragma once

#include "screens/boosts/BoostState.h"
#include "services/text/FormatHelper.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

enum class BoostTypes : int32_t;

/// The part of a screen for something that takes time: how far it is, and the button to have it sooner. What a tap does
/// changes while it goes on. It is free in the last minutes; before that the alliance may help, once; then there are
/// the player's items, and gold.
///
///     Child<JobContext> Job;
///     Job->Set(user, technology->InProgress() ? BoostState::For(UserRef(user, technology)) : nullptr);  // in
///     `Refresh`
///
/// `Boosts/JobButton` shows the button, with its price.
class JobContext : public RefreshableContext {
    VANTREL_OBJECT(JobContext)
public:
    enum class Ways : uint8_t { All, OnlyPaying };
    JobContext();
    /// `OnlyPaying` is for where items and helpers stand beside the button. `time` says how exactly the time is told,
    /// `options` how the time left is written.
    JobContext(Ways ways, DateFormatModes time, const FormatHelper::TimeOptions& options = {})
        : _ways(ways), _time(time), _options(options) {}

    BoolProperty IsRunning;
    /// "" in the last second, and where nobody knows.
    StringProperty TimeLeft;
    /// From 0 to 1.
    FloatProperty Progress;

    /// There is a button.
    BoolProperty CanBoost;
    StringProperty BoostText;
    /// What a tap costs; 0 when it costs nothing.
    IntProperty BoostCost;
    /// The resource that it costs, by its name: "GoldMoney". Generals take topazes.
    StringProperty BoostCurrency;
    /// A tap ends it for nothing.
    BoolProperty IsFree;
    /// A tap asks the alliance.
    BoolProperty AsksForHelp;
    /// Another number whenever a tap begins to do something else.
    IntProperty Meaning;
    /// Until then; "" when that won't come.
    StringProperty FreeIn;

    /// Null for nothing. It is shown at once, and kept up to date from then on.
    void Set(const UserReadGuard& user, const Ref<BoostState>& job);

    void OnBoostClick();
    /// Before a tap does something, as a popup has to close.
    Action<> OnTapped;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ShowBoost(const UserReadGuard& user);
    void UseItems();

    const Ways _ways;
    const DateFormatModes _time;
    const FormatHelper::TimeOptions _options;
    Ref<BoostState> _job;
    BoostTypes _way{};
    Ref<Resources> _price;
};

}
