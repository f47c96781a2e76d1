#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"
#include "model/player/UserRef.h"

namespace vantrel {

class SceneObject;
class SceneObjectType;
class TournamentStatistics;
enum class SceneLayer : int32_t;

class BuyInput : public Object {
    VANTREL_OBJECT(BuyInput)
    Ref<vantrel::SceneObject> SceneObject;
    bool BuyInstantly = false;

    BuyInput() = default;
    BuyInput(Ref<vantrel::SceneObject> sceneObject, bool buyInstantly) noexcept
        : SceneObject(std::move(sceneObject)), BuyInstantly(buyInstantly) {}
};

class BuyOutput : public Object {
    VANTREL_OBJECT(BuyOutput)
    int64_t Id = 0;
    Ref<Resources> Price;
    int32_t ConstructionBlockPrice = 0;
    std::optional<DateTime> Time;
    std::optional<DateTime> FinishTime;
    List<Ref<TournamentStatistics>> TournamentUserPointsDiff;
};

/// Buys an object or its next level. The player either pays gold and gets it at once, or pays resources and waits.
class BuyCmd : public UserEditCmd<BuyCmd, BuyInput, BuyOutput> {
protected:
    BuyCmd(const UserRef<SceneObject>& object, bool instantBuy, FirebaseItemCategory category);

    String Subject() const override;
    void Validate(const UserReadGuard& user, const Ref<BuyInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<BuyInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<BuyInput>& input, const Ref<BuyOutput>& output) override;
    void Finish(UserEditGuard& user, const Ref<BuyInput>& input, const Ref<BuyOutput>& output) override;

    /// Starts the construction or research of the object before the server has answered. If `instantly` is true,
    /// finishes it at once. `buildingsCount` is the number of buildings of this type before the purchase.
    void Start(UserEditGuard& user, bool instantly, int32_t buildingsCount);
    /// Called when the server has accepted the purchase. Sets the start and the end of the work to the server's times,
    /// because the client has only estimated them.
    void OnStarted(UserEditGuard& user, const BuyInput& input, const BuyOutput& output);

    /// An object that the player owns, or a new one that the player wants to buy. The command changes this object. The
    /// request contains a copy from the time when the command was created.
    const Ref<SceneObject> _object;
    Payment _payment;
};

/// Buys a building or its next level.
class BuildingCmd : public BuyCmd {
protected:
    BuildingCmd(const UserRef<SceneObject>& building, bool instantBuy);

    void Validate(const UserReadGuard& user, const Ref<BuyInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<BuyInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<BuyInput>& input, const Ref<BuyOutput>& output) override;

private:
    int32_t _constructionBlockPrice = 0;
};

class BuyBuildingCmd : public BuildingCmd {
public:
    BuyBuildingCmd(const Ref<const SceneObjectType>& type, int32_t slotId, bool instantBuy, bool isMirrored,
                   SceneLayer layer);
};

class UpgradeBuildingCmd : public BuildingCmd {
public:
    UpgradeBuildingCmd(const UserRef<SceneObject>& sceneObjectRef, bool instantBuy)
        : BuildingCmd(sceneObjectRef, instantBuy) {}
};

/// Starts the research of a technology or its next level. The first level can require a drawing, which is used up.
class BuyTechnologyCmd : public BuyCmd {
public:
    /// Throws if the object isn't a technology.
    BuyTechnologyCmd(const UserRef<SceneObject>& sceneObjectRef, bool instantBuy);

protected:
    void Validate(const UserReadGuard& user, const Ref<BuyInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<BuyInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<BuyInput>& input, const Ref<BuyOutput>& output) override;

private:
    Ref<SceneObject> _drawing;
};

}
