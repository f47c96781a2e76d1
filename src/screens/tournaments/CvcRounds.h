#pragma once

#include "model/quests/TournamentRatingCommands.h"
#include "net/QuietRequest.h"
#include "screens/controls/AllianceNoteContext.h"
#include "screens/tournaments/TournamentHelper.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class TournamentRoundData;

/// The leagues of alliances that fight in rounds.
class CvcLeagues {
public:
    using Distribution = GetCvCLeaguesDistributionOutput;
    static bool IsHighest(const Distribution& leagues, int32_t league);
    static String GetName(const Distribution& leagues, int32_t league);
};

/// One of two alliances that fight against each other.
class CvcAllianceContext : public SimpleContext {
    VANTREL_OBJECT(CvcAllianceContext)
    Child<AllianceNoteContext> AllianceNote;
    IntProperty VictoryPoints;
    LongProperty Points;  // of the round
    /// Not before the first round.
    BoolProperty ShowTrophies{true};
    BoolProperty IsKnown;
    BoolProperty IsDeleted;

    /// Absent for none. One that isn't known yet is asked for, and `onLoaded` called.
    void Set(const UserReadGuard& user, std::optional<int64_t> allianceId, const Action<>& onLoaded);
    void OnClick() { AllianceNote->Emblem->OnOpenAllianceInfo(); }
};

/// How a round ended for an alliance.
class CvcRound : public SimpleContext {
    VANTREL_OBJECT(CvcRound)
public:
    VANTREL_NESTED_ENUM(State, int32_t, NotStarted = 0, Current = 1, Draw = 2, Won = 3, Defeated = 4)
    struct Data {
        int32_t Number;
        State RoundState;
    };
    StringProperty Number;
    IntProperty RoundState;

    void Set(const Data& data);
    static State GetState(CvCResult result);
    /// As far as they are known; `current` is 0 when none of them runs.
    static List<Data> GetAll(const Ref<const CvCTournamentTableRecord>& record, int32_t count, int32_t current);
    /// "Round II of V", or what the key says of it.
    static String GetText(const TournamentRoundData& round, const char* key = "forms-cvcTournament-infoTab-round");
};

/// All rounds, and how they ended for the player's alliance.
class CvcRoundsBarContext : public SimpleContext {
    VANTREL_OBJECT(CvcRoundsBarContext)
public:
    Child<ContextList<CvcRound>> Rounds;

    /// False while it isn't known yet how they ended: whoever calls again asks again after a failure.
    bool Set(const TournamentInfo& tournament);

private:
    void Fill(const Ref<const CvCTournamentTableRecord>& record);

    std::optional<std::tuple<int32_t, int32_t, QuestStateId>>
        _shown;  // the tournament, its round, and how far that was
    int32_t _count = 0;
    int32_t _current = 0;  // 0 when that is over
    bool _isKnown = false;
    const Ref<QuietRequest> _load = New<QuietRequest>();
};

}
