#pragma once

#include "screens/boosts/JobContext.h"

namespace vantrel {

/// Shows the progress of a quest. It can be a number, or the remaining time of a job.
class QuestProgressContext : public RefreshableContext {
    VANTREL_OBJECT(QuestProgressContext)
public:
    /// The progress of the quest, from 0 to 1.
    FloatProperty ProgressValue;
    /// The progress as a number, or the remaining time of a job, for example "1 : 56".
    StringProperty Title;
    StringProperty Text;  // like `Title`, but with the time in the form "1m 56s"
    BoolProperty Visibility;
    /// The construction, research or training that the quest is waiting for.
    Child<JobContext> ProgressBoost{JobContext::Ways::All, DateFormatModes::Full};

    void Set(const UserRef<QuestState>& quest);

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override { ShowProgress(user); }

private:
    void ShowProgress(const UserReadGuard& user);

    UserRef<QuestState> _quest;
};

}
