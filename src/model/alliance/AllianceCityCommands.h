#pragma once

#include <cstdint>

#include "base/Enum.h"
#include "base/List.h"
#include "base/String.h"
#include "model/alliance/AllianceResources.h"
#include "model/commands/AllianceCmd.h"
#include "model/commands/UserEditCmd.h"
#include "model/economy/Payment.h"
#include "model/map/MapPos.h"
#include "model/player/Resources.h"
#include "services/game/GameCmd.h"

/// \file
/// Commands for the alliance's city. The server's answers don't contain the changed city. So the client loads the city
/// again after most of these commands.

namespace vantrel {

class UserReadGuard;
class AllianceNote;
class LocationNote;

VANTREL_ENUM(OrderTypeId, int32_t, Distance = 0, Influence = 1, RelationStatus = 2)

class CitySearchItem : public Object {
    VANTREL_OBJECT(CitySearchItem)
    int64_t CityId = 0;
    int64_t AllianceId = 0;
    Ref<MapPos> CityMapPos;
    int32_t Level = 0;
    double Influence = 0;
    Dictionary<int64_t, int32_t> RelationsByAllianceId;
    int32_t Revision = 0;
    int32_t SegmentId = 0;
};
class AllianceCitySearchInput : public Object {
    VANTREL_OBJECT(AllianceCitySearchInput)
    int32_t CityLevel = 0;  // the level of the player's alliance city
    int32_t SearchLevel = 0;
    vantrel::OrderTypeId OrderTypeId{};
    bool Desc = false;
    int32_t StartIndex = 0;
    int32_t Count = 0;
};
class AllianceCitySearchOutput : public Object {
    VANTREL_OBJECT(AllianceCitySearchOutput)
    List<Ref<CitySearchItem>> CitySearchItems;
    List<Ref<AllianceNote>> AllianceNotes;
    List<Ref<LocationNote>> LocationNotes;
    int32_t LastIndex = 0;
};
class AllianceCitySearchCmd : public GameCmd<AllianceCitySearchCmd, AllianceCitySearchInput, AllianceCitySearchOutput> {
public:
    AllianceCitySearchCmd(int32_t searchLevel, OrderTypeId order, bool desc, int32_t startIndex, int32_t count);

protected:
    void OnOk(const Ref<AllianceCitySearchOutput>& output) override;
};

class CityPositionInput : public Object {
    VANTREL_OBJECT(CityPositionInput)
    Ref<MapPos> Pos;
};
class CreateAllianceCityCmd : public AllianceCmd<CreateAllianceCityCmd, CityPositionInput, Void> {
public:
    explicit CreateAllianceCityCmd(const Ref<MapPos>& pos);

protected:
    void OnOkFull() override;
    void OnOkPartial() override;
};

/// Loads the city and the alliance again. The server notifies all members about changes of the city, but the member who
/// has made the change should see it at once.
void ReloadAllianceCity(const UserEditGuard& user);

class UpgradeCityCmd : public AllianceCmd<UpgradeCityCmd, Void, AllianceResources> {
public:
    UpgradeCityCmd() : AllianceCmd("UpgradeCity") {}

protected:
    void OnOkFull(const Ref<AllianceResources>&) override;
    void OnOkPartial(const Ref<AllianceResources>&) override;
};

class UpgradeCityTechnologyInput : public Object {
    VANTREL_OBJECT(UpgradeCityTechnologyInput)
    int64_t AllianceCityId = 0;
    int32_t TechnologyId = 0;
};
/// Starts the research of a technology of the alliance's city. The constructor throws if the alliance has no city.
class UpgradeTechnologyCmd : public AllianceCmd<UpgradeTechnologyCmd, UpgradeCityTechnologyInput, Void> {
public:
    explicit UpgradeTechnologyCmd(int32_t technologyId);

protected:
    void OnOkFull() override;
    void OnOkPartial() override;
};

/// Base class of commands that buy something for the alliance's city. The player pays before the server answers. The
/// server returns the price that it has charged, and this class corrects the payment if the prices differ.
template <class Self, class TIn, class TOut = Resources, class TArguments = CmdArgumentsOf<TIn>>
class CityPurchaseCmd;
template <class Self, class TIn, class TOut, class... In>
class CityPurchaseCmd<Self, TIn, TOut, CmdArguments<In...>> : public UserEditCmd<Self, TIn, TOut> {
protected:
    template <class... Args>
    explicit CityPurchaseCmd(const Payment& payment, const Args&... args)
        : UserEditCmd<Self, TIn, TOut>(args...), _payment(payment) {}

    void PreEdit(UserEditGuard& user, In...) override { this->AddUndo(_payment.Pay(user)); }
    void Edit(UserEditGuard& user, In..., const Ref<TOut>& charged) override {
        if constexpr (requires { charged->Price; })
            _payment.Settle(user, charged->Price);
        else
            _payment.Settle(user, charged);
    }
    void Finish(UserEditGuard& user, In... in, const Ref<TOut>&) override {
        _payment.Report();
        ChangeCity(user, in...);
        ReloadAllianceCity(user);
    }
    /// Called after the purchase. Override this to show how the purchase has changed the city, before the server sends
    /// the new state.
    virtual void ChangeCity(UserEditGuard&, In...) {}

    Payment _payment;
};

class BoostCityUpgradeCmd : public CityPurchaseCmd<BoostCityUpgradeCmd, Void> {
public:
    BoostCityUpgradeCmd();

protected:
    void Validate(const UserReadGuard& user) override;
    void ChangeCity(UserEditGuard& user) override;

private:
    int32_t _nextLevel = 0;
};

class BoostCityTechnologyInput : public Object {
    VANTREL_OBJECT(BoostCityTechnologyInput)
    int32_t TechnologyTypeId = 0;
};
class BoostTechnologyUpgradeCmd : public CityPurchaseCmd<BoostTechnologyUpgradeCmd, BoostCityTechnologyInput> {
public:
    explicit BoostTechnologyUpgradeCmd(int32_t technologyTypeId);

protected:
    void Validate(const UserReadGuard& user, const Ref<BoostCityTechnologyInput>& input) override;
    void ChangeCity(UserEditGuard& user, const Ref<BoostCityTechnologyInput>& input) override;

private:
    int32_t _nextLevel = 0;
};

class BuyCashInput : public Object {
    VANTREL_OBJECT(BuyCashInput)
    bool UpgradeCity = false;
};
/// Buys the alliance cash that is missing for the city's next level. If `upgradeCity` is true, the upgrade starts at
/// once.
class BuyCashCmd : public CityPurchaseCmd<BuyCashCmd, BuyCashInput> {
public:
    explicit BuyCashCmd(bool upgradeCity);

protected:
    void Validate(const UserReadGuard& user, const Ref<BuyCashInput>& input) override;
    void ChangeCity(UserEditGuard& user, const Ref<BuyCashInput>& input) override;

private:
    /// True if the purchase starts an upgrade, which spends the cash at once.
    bool _startsUpgrade = false;
};

class BuyTechPointsInput : public Object {
    VANTREL_OBJECT(BuyTechPointsInput)
    int32_t TypeId = 0;
    bool UpgradeTechnology = false;
};
/// Buys the technology points that are missing for the next level of a technology. If `upgradeTechnology` is true, the
/// research starts at once.
class BuyTechPointsCmd : public CityPurchaseCmd<BuyTechPointsCmd, BuyTechPointsInput> {
public:
    BuyTechPointsCmd(int32_t typeId, bool upgradeTechnology);

protected:
    void Validate(const UserReadGuard& user, const Ref<BuyTechPointsInput>& input) override;
    void ChangeCity(UserEditGuard& user, const Ref<BuyTechPointsInput>& input) override;
};

class RenameCityInput : public Object {
    VANTREL_OBJECT(RenameCityInput)
    String Name;
};
class RenameCityOutput : public Object {
    VANTREL_OBJECT(RenameCityOutput)
    Ref<Resources> Price;
};
class RenameCityCmd : public CityPurchaseCmd<RenameCityCmd, RenameCityInput, RenameCityOutput> {
public:
    explicit RenameCityCmd(const String& name);

protected:
    void Validate(const UserReadGuard& user, const Ref<RenameCityInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<RenameCityInput>& input) override;
};

class TeleportCityOutput : public Object {
    VANTREL_OBJECT(TeleportCityOutput)
    int32_t UsedItemTypeId = 0;
};
/// Moves the alliance's city to another place on the map. This uses up an item of the player.
class TeleportCityCmd : public UserEditCmd<TeleportCityCmd, CityPositionInput, TeleportCityOutput> {
public:
    explicit TeleportCityCmd(const Ref<MapPos>& pos);

protected:
    void Validate(const UserReadGuard& user, const Ref<CityPositionInput>& input) override;
    void PreEdit(UserEditGuard& user, const Ref<CityPositionInput>& input) override;
};

/// Checks if the player can buy something for the alliance's city. All members can do this, unless the alliance is
/// being deleted. If the purchase also starts an upgrade or a research, the player needs a permission, and must have
/// completed the trial period of new members.
void ValidateAllianceCity(const UserReadGuard& user, bool startsUpgrade);

}
