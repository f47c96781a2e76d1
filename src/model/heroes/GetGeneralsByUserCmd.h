#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "services/game/GameCmd.h"

namespace vantrel {

class UnitRef;
class UserVantrelDataGeneral;

class GetGeneralsByUserInput : public Object {
    VANTREL_OBJECT(GetGeneralsByUserInput)
    Dictionary<int64_t, List<int64_t>> GeneralIdsByUser;
};

/// The generals who travel with a unit.
class GeneralsResultDto : public Object {
    VANTREL_OBJECT(GeneralsResultDto)
    Ref<vantrel::UnitRef> UnitRef;
    List<Ref<UserVantrelDataGeneral>> Generals;                                  // the generals of the unit's owner
    /// The generals of other players, by user id.
    Dictionary<int64_t, List<Ref<UserVantrelDataGeneral>>> SupportiveGenerals;
};

class GetGeneralsByUserOutput : public Object {
    VANTREL_OBJECT(GetGeneralsByUserOutput)
    List<Ref<GeneralsResultDto>> Generals;
};

/// Requests the generals of other players. The player's state contains only their ids.
class GetGeneralsByUserCmd
    : public GameCmd<GetGeneralsByUserCmd, GetGeneralsByUserInput, GetGeneralsByUserOutput> {
public:
    explicit GetGeneralsByUserCmd(const Dictionary<int64_t, List<int64_t>>& generalIdsByUser);

protected:
    void OnOk(const Ref<GetGeneralsByUserOutput>& output) override;
};

}
