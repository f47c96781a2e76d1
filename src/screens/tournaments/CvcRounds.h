#pragma once

#include "model/quests/TournamentRatingCommands.h"
#include "net/QuietRequest.h"
#include "screens/controls/AllianceNoteContext.h"
#include "screens/tournaments/TournamentHelper.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class TournamentRoundData;

/// Helper functions for the leagues in tournaments between alliances.
class CvcLeagues {
public:
    using Distribution = GetCvCLeaguesDistributionOutput;
    static bool IsHighest(const Distribution& leagues, int32_t league);
    static String GetName(const Distribution& leagues, int32_t league);
};

/// One of the two alliances that compete in a round.
class CvcAllianceContext : public Context {
    VANTREL_OBJECT(CvcAllianceContext)
    Child<AllianceNoteContext> AllianceNote;
    IntProperty VictoryPoints;
    LongProperty Points;  // points in this round
    /// True if the score is shown: the number of victories or the points in this round, depending on the screen. False
    /// if there is no score yet.
    BoolProperty ShowTrophies{true};
    BoolProperty IsKnown;
    BoolProperty IsDeleted;

    /// `allianceId` is null if there is no alliance. If the client doesn't know the alliance, requests its name and
    /// other public data, and then calls `onLoaded`.
    void Set(const UserReadGuard& user, std::optional<int64_t> allianceId, const Action<>& onLoaded);
    void OnClick() { AllianceNote->Emblem->OnOpenAllianceInfo(); }
};

/// A round with its result for an alliance.
class CvcRound : public Context {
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
    /// Returns the state of each round from 1 to `count`. `record` contains the results of an alliance, or is null if
    /// they aren't known. `current` is the number of the running round, or 0 if none is running.
    static List<Data> GetAll(const Ref<const CvCTournamentTableRecord>& record, int32_t count, int32_t current);
    /// Returns a text like "Round II of V". `key` selects the text.
    static String GetText(const TournamentRoundData& round, const char* key = "forms-cvcTournament-infoTab-round");
};

/// A bar with all rounds and their results for the player's alliance.
class CvcRoundsBarContext : public Context {
    VANTREL_OBJECT(CvcRoundsBarContext)
public:
    Child<ContextList<CvcRound>> Rounds;

    /// Shows the rounds and requests their results. Returns false until the results are known. Until then, call this
    /// function at each refresh. It repeats a failed request.
    bool Set(const TournamentInfo& tournament);

private:
    void Fill(const Ref<const CvCTournamentTableRecord>& record);

    std::optional<std::tuple<int32_t, int32_t, QuestStateId>>
        _shown;  // the tournament, its round and the state of the quest
    int32_t _count = 0;
    int32_t _current = 0;  // 0 if no round is running
    bool _isKnown = false;
    const Ref<QuietRequest> _resultsRequest = New<QuietRequest>();
};

}
