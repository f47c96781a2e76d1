#pragma once

#include "screens/forms/AllianceStates.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

/// A rank that can be selected.
class RankListItemContext : public Context {
    VANTREL_OBJECT(RankListItemContext)
public:
    struct Params {
        AllianceMemberRankId Rank{};
        bool IsSelected = false;
        Action<AllianceMemberRankId> OnSelectAction;
    };
    StringProperty RankText;
    IntProperty RankId;
    BoolProperty IsSelected;

    /// Returns all ranks, starting with the highest one.
    static List<AllianceMemberRankId> GetAll();
    void Set(const Params& params);
    AllianceMemberRankId Rank() const noexcept { return _params.Rank; }
    void OnSelect() { _params.OnSelectAction(_params.Rank); }

private:
    Params _params;
};

/// Lets the player change the rank of a member.
class ChangeRankContext : public PopupContext<ChangeRankState> {
    VANTREL_OBJECT(ChangeRankContext)
public:
    Child<ContextList<RankListItemContext>> Ranks;

    void Apply();

protected:
    bool NullableState() const override { return false; }
    void Set() override;

private:
    void SelectRank(AllianceMemberRankId rank);
};

}
