#pragma once

#include <cstdint>

#include "base/List.h"
#include "model/player/FeatureWrapper.h"
#include "model/quests/RunningRequest.h"

namespace vantrel {

class QuestState;
class UserPeriodicQuestData;
class UserPeriodicQuestGroupData;
class UserPeriodicQuestStateData;
enum class PeriodicQuestGroupId : int32_t;
enum class QuestCategoryId : int32_t;

/// The packs of quests for a day, a week and a month.
class PeriodicQuestWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    bool HasPeriodicQuests() const;
    /// Null when there is none.
    Ref<UserPeriodicQuestGroupData> GetGroupData(PeriodicQuestGroupId groupId) const;
    /// Closed ones that the client still knows; absent without packs.
    List<int32_t> GetKnownQuestIds() const;

protected:
    Ref<UserPeriodicQuestData> PeriodicData() const;
    /// Of the pack that the state belongs to; null when it isn't in one.
    Ref<UserPeriodicQuestStateData> FindEntry(const QuestState& state) const;
};

class PeriodicQuestWrapper : public PeriodicQuestWrapperReadOnly {
public:
    using PeriodicQuestWrapperReadOnly::PeriodicQuestWrapperReadOnly;

    /// Asks for new packs when the time of one is over.
    void Refresh() override;
    /// Asks for the first packs as soon as the player's level allows them.
    void TryInitPeriodicQuests();

    /// The player closed a quest of a pack, which may count for the pack itself.
    void AddClosedState(const Ref<QuestState>& state, QuestCategoryId questCategoryId);
    void RemoveClosedState(const QuestState& state);

private:
    void RequestPacks();

    const Ref<RunningRequest> _refresh = New<RunningRequest>();
};

}
