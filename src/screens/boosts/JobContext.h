#pragma once

#include "screens/boosts/BoostState.h"
#include "services/text/FormatHelper.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

enum class BoostTypes : int32_t;

/// Shows the progress of a job and a button to finish it earlier. The effect of the button changes over time. At first,
/// it asks the alliance for help. After that, it uses items or costs gold. In the last minutes, it finishes the job for
/// free. The template `Boosts/JobButton` shows the button with its price.
class JobContext : public RefreshableContext {
    VANTREL_OBJECT(JobContext)
public:
    enum class Ways : uint8_t { All, OnlyPaying };
    JobContext();
    /// Use `OnlyPaying` if the screen has separate buttons for items and for the alliance's help. `time` sets the
    /// format of the remaining time.
    JobContext(Ways ways, DateFormatModes time) : _ways(ways), _time(time) {}

    BoolProperty IsRunning;
    /// The remaining time. "" if at most one second is left, or if the remaining time is unknown.
    StringProperty TimeLeft;
    /// The progress of the job, from 0 to 1.
    FloatProperty Progress;

    /// True if the button for finishing the job earlier is visible.
    BoolProperty CanBoost;
    StringProperty BoostText;
    /// The price of a tap on the button, or 0 if it costs nothing.
    IntProperty BoostCost;
    /// The name of the resource for the price, for example "GoldMoney". The revival of generals costs topazes.
    StringProperty BoostCurrency;
    /// True if a tap finishes the job for free.
    BoolProperty IsFree;
    /// True if a tap asks the alliance for help.
    BoolProperty AsksForHelp;
    /// This number changes each time the button gets another effect. The view then ignores quick further taps, so that
    /// the player doesn't buy something by mistake.
    IntProperty Meaning;
    /// The time until the player can finish the job for free. "" if that isn't possible.
    StringProperty FreeIn;
    /// True if the player can finish the job for free soon, but not yet.
    BoolProperty IsSoonFree;
    /// Selects the colour of the button. 0: a tap costs no gold, 1: it costs gold, 2: it costs gold although the job
    /// will be free soon.
    IntProperty PriceKind;

    /// Shows the job immediately and keeps it up to date. Hides everything if `job` is null.
    void Set(const UserReadGuard& user, const Ref<BoostState>& job);

    /// The time that `TimeLeft` shows, or null if that is "".
    const std::optional<TimeSpan>& RemainingTime() const noexcept { return _remainingTime; }

    void OnBoostClick();
    /// Called before the button does something, for example to close the popup that contains the button.
    Action<> OnTapped;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ShowBoost(const UserReadGuard& user);
    void UseItems();

    const Ways _ways;
    const DateFormatModes _time;
    Ref<BoostState> _job;
    std::optional<TimeSpan> _remainingTime;
    BoostTypes _buttonAction{};
    Ref<Resources> _price;
};

}
