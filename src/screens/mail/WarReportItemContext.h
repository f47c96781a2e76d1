#pragma once

#include "screens/mail/ReportContexts.h"

namespace vantrel {

class BattleResult;
enum class BattleResultType : int32_t;

/// A battle, a strike or a reinforcement: in the list of reports, and at the top of the report itself.
class WarReportItemContext : public BaseReportContext {
    VANTREL_OBJECT(WarReportItemContext)
public:
    VANTREL_NESTED_ENUM(ActionType, int32_t, Robbery = 0, Intelligence = 1, Reinforcement = 2, Occupation = 3,
                        MissileStrike = 4)
    VANTREL_NESTED_ENUM(BattleReportType, int32_t, Win = 0, Lose = 1, Reinforcement = 2)

    BattleResultType ResultType{};
    /// A `BattleReportType`.
    IntProperty State;
    BoolProperty ShowPreviousReport, ShowNextReport;
    BoolProperty ShowResultDetails{true};
    /// The player may get back more of his losses than usual.
    BoolProperty IsMassacre;
    /// With whom the player had to do.
    StringProperty TargetName;
    // The losses: of the player's side and of the other one. The first is their caption.
    StringProperty LeftValue, RightValue;

    /// At the top of the report, with the ways to those before and after it in the list.
    void SetHeader(const UserReadGuard& user, const Ref<vantrel::Message>& message, Action<int64_t> onNavigate);
    void Delete() override;
    /// The report marks itself as read.
    void ShowDetails() override;
    void ShowPreviousReportClick() { if (_previousId) _onNavigate(_previousId); }
    void ShowNextReportClick() { if (_nextId) _onNavigate(_nextId); }

protected:
    const AdvisersReportsHelper& Adviser() const override;
    void Show(const UserReadGuard& user, const Ref<vantrel::Message>& message) override;
    bool LeadsOn() const override { return true; }

private:
    void ShowLosses(const UserReadGuard& user, const vantrel::Message& message);

    Action<int64_t> _onNavigate;  // only at the top of the report
    int64_t _previousId = 0;
    int64_t _nextId = 0;
};

}
