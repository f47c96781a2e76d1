/*
 * Declares three commands about the occupation of another player's base, and the data they
 * exchange. The id of that other player travels in OccupationInput, which the set command extends
 * with a resource type. The work is split over hooks of UserEditCmd: Validate gets a read guard,
 * PreEdit gets an edit guard but no answer, and Edit also receives the output. The removal has an
 * empty answer, so it does without Edit.
 */
#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "model/commands/UserEditCmd.h"

namespace vantrel {

class Resources;
class UserOccupationInfo;
// The fixed underlying type makes the enum complete here, so OccupationSetInput can hold it by
// value without knowing the enumerators.
enum class ResourceTypeId : int32_t;

class OccupationInput : public Object {
    VANTREL_OBJECT(OccupationInput)
    int64_t UserId = 0;

    OccupationInput() = default;
    explicit OccupationInput(int64_t userId) noexcept : UserId(userId) {}
};

class OccupationSetInput : public OccupationInput {
    VANTREL_OBJECT(OccupationSetInput)
    vantrel::ResourceTypeId ResourceTypeId{};

    OccupationSetInput() = default;
    // The member ResourceTypeId hides the type of the same name inside this class, so the type
    // needs the vantrel:: qualifier.
    OccupationSetInput(int64_t userId, vantrel::ResourceTypeId resourceTypeId) noexcept
        : OccupationInput(userId), ResourceTypeId(resourceTypeId) {}
};

class OccupationSetOutput : public Object {
    VANTREL_OBJECT(OccupationSetOutput)
    Ref<vantrel::UserOccupationInfo> UserOccupationInfo;
};

/// Chooses which resource the player collects from the occupied base of another player.
class OccupationSetCmd : public UserEditCmd<OccupationSetCmd, OccupationSetInput, OccupationSetOutput> {
public:
    OccupationSetCmd(int64_t userId, ResourceTypeId resourceTypeId)
        : UserEditCmd("Occupation.Set", New<OccupationSetInput>(userId, resourceTypeId)) {}

protected:
    void Validate(const UserReadGuard& user, const Ref<OccupationSetInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<OccupationSetInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<OccupationSetInput>& input,
              const Ref<OccupationSetOutput>& output) override;
};

/// Ends the occupation of another player's base.
class OccupationRemoveCmd : public UserEditCmd<OccupationRemoveCmd, OccupationInput, Void> {
public:
    explicit OccupationRemoveCmd(int64_t userId) : UserEditCmd("Occupation.Remove", New<OccupationInput>(userId)) {}

protected:
    void Validate(const UserReadGuard& user, const Ref<OccupationInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<OccupationInput>& input) override;
};

class OccupationCollectOutput : public Object {
    VANTREL_OBJECT(OccupationCollectOutput)
    DateTime LastCollectionTime;
    double CollectionFactor = 0;
    Ref<vantrel::Resources> Resources;
};

class OccupationCollectResourcesCmd
    : public UserEditCmd<OccupationCollectResourcesCmd, OccupationInput, OccupationCollectOutput> {
public:
    explicit OccupationCollectResourcesCmd(int64_t userId)
        : UserEditCmd("Occupation.CollectResources", New<OccupationInput>(userId)) {}

protected:
    void Validate(const UserReadGuard& user, const Ref<OccupationInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<OccupationInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<OccupationInput>& input,
              const Ref<OccupationCollectOutput>& output) override;

private:
    // Belongs to one command object, so a hook must set it before a later hook can read it. The
    // resources can't be changed through this reference.
    Ref<const Resources> _expectedResources;
};

}
