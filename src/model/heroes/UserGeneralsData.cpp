#include "model/heroes/UserGeneralsData.h"

#include "base/Register.h"
#include "model/heroes/GeneralIds.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(GeneralsRaidData, Object,
    FIELD(LastTimeItemDroppedOnLocation, "r"))

VANTREL_TYPE(UserGeneralsData, Object,
    FIELD(LastGeneralId, "l"),
    FIELD(CollectionSize, "s"),
    FIELD(CollectionExtendedTimes, "c"),
    FIELD(GeneralCollection, "g"),
    FIELD(CollectionSorting, "o"),
    FIELD(CurrentActiveGenerals, "a"),
    FIELD(EverAddedGenerals, "t"),
    FIELD(CompletedWizardPrototypes, "w"),
    FIELD(LastUsedGeneralsByUsageType, "u"),
    FIELD(SectorElement, "e"),
    FIELD(GeneralsRaidData, "r"))

/// Merges a newer version of the data from the server. Updates the objects of known generals and of the data about
/// raids instead of replacing them, because screens may use them.
void UserGeneralsData::Update(UserEditGuard& user, const Ref<UserGeneralsData>& other) {
    bool isChanged = false;
    const auto noteChange = [&](UserEditGuard&, const auto&) { isChanged = true; };  // a general was added or removed
    auto generals = GeneralCollection;
    auto raidData = GeneralsRaidData;
    UpdatableUtils::UpdateAll(user, generals, other->GeneralCollection, &UserGeneralInfo::Id, noteChange, noteChange);
    UpdatableUtils::Update(user, raidData, other->GeneralsRaidData);
    // CopyMembers() also replaces the two members that were updated above, so set them again.
    UpdatableUtils::CopyMembers(*this, *other);
    GeneralCollection = generals;
    GeneralsRaidData = raidData;
    if (isChanged) user.Generals().OnChanged.Enqueue();
}

}
