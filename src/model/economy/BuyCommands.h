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

/// Buys an object or its next level, either for gold at once or for resources and time.
class BuyCmd : public UserEditCmd<BuyCmd, BuyInput, BuyOutput> {
protected:
    BuyCmd(const UserRef<SceneObject>& object, bool instantBuy, FirebaseItemCategory category);

    String Subject() const override;
    void Validate(const UserReadGuard& user, const Ref<BuyInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<BuyInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<BuyInput>& input, const Ref<BuyOutput>& output) override;
    void EditOnFullUserRefresh(UserEditGuard& user, const Ref<BuyInput>& input, const Ref<BuyOutput>& output) override;

    // For what takes time. `buildingsCount` is how many buildings of the type there were.
    void Start(UserEditGuard& user, bool instantly, int32_t buildingsCount);
    void OnStarted(UserEditGuard& user, const BuyInput& input, const BuyOutput& output);

    /// The player's own, or what becomes his; the request has a copy.
    const Ref<SceneObject> _object;
    Payment _payment;
};

/// The next level of a building.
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

/// Researches a technology, or improves it. Its first level may use up a drawing.
class BuyTechnologyCmd : public BuyCmd {
public:
    /// Throws for anything else.
    BuyTechnologyCmd(const UserRef<SceneObject>& sceneObjectRef, bool instantBuy);

protected:
    void Validate(const UserReadGuard& user, const Ref<BuyInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<BuyInput>& input) override;
    void Edit(UserEditGuard& user, const Ref<BuyInput>& input, const Ref<BuyOutput>& output) override;

private:
    Ref<SceneObject> _drawing;
};

}
