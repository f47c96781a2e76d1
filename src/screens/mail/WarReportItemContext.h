#pragma once

#include "screens/mail/ReportContexts.h"

namespace vantrel {

class BattleResult;
enum class BattleResultType : int32_t;

/// A row for a battle, a missile strike or a reinforcement. It is also used as the header of the report's own screen.
class WarReportItemContext : public BaseReportContext {
    VANTREL_OBJECT(WarReportItemContext)
public:
    VANTREL_NESTED_ENUM(ActionType, int32_t, Robbery = 0, Intelligence = 1, Reinforcement = 2, Occupation = 3,
                        MissileStrike = 4)
    VANTREL_NESTED_ENUM(BattleReportType, int32_t, Win = 0, Lose = 1, Reinforcement = 2)

    BattleResultType ResultType{};
    /// A `BattleReportType`. It determines the colour of the row, for example green for a victory.
    IntProperty State;
    BoolProperty ShowPreviousReport, ShowNextReport;
    BoolProperty ShowResultDetails{true};
    /// True if the battle belonged to a massacre and the player may still have troops to revive. A massacre is a
    /// tournament about towers, in which players can revive most of the troops that they lose.
    BoolProperty IsMassacre;
    /// The name of the opponent.
    StringProperty TargetName;
    // The number of lost troops on the player's side and on the other side. In reports about reinforcements,
    // `RightValue` is the power of the troops.
    StringProperty LeftValue, RightValue;

    /// Shows the report as a header with buttons for the previous and the next report. These buttons call `onNavigate`
    /// with the id of the report to open.
    void SetHeader(const UserReadGuard& user, const Ref<vantrel::Message>& message, Action<int64_t> onNavigate);
    void Delete() override;
    /// Opens the report's own screen, which marks the report as read.
    void ShowDetails() override;
    void ShowPreviousReportClick() { if (_previousId) _onNavigate(_previousId); }
    void ShowNextReportClick() { if (_nextId) _onNavigate(_nextId); }

protected:
    const AdvisersReportsHelper& Adviser() const override;
    void Show(const UserReadGuard& user, const Ref<vantrel::Message>& message) override;
    bool OpensScreen() const override { return true; }

private:
    void ShowLosses(const UserReadGuard& user, const vantrel::Message& message);

    Action<int64_t> _onNavigate;  // set only if this is a header
    int64_t _previousId = 0;
    int64_t _nextId = 0;
};

}
