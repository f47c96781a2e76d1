#pragma once

#include "screens/boosts/JobContext.h"

namespace vantrel {

/// How far a quest is: so many of so many, or the time that what it waits for still takes.
class QuestProgressContext : public RefreshableContext {
    VANTREL_OBJECT(QuestProgressContext)
public:
    /// From 0 to 1.
    FloatProperty ProgressValue;
    StringProperty Title;
    BoolProperty Visibility;
    /// What it waits for: a construction, a research, a training.
    Child<JobContext> ProgressBoost{JobContext::Ways::All, DateFormatModes::Full,
                                       FormatHelper::TimeOptions{.Colons = true}};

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
