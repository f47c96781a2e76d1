#pragma once

#include <cstdint>
#include <optional>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class DrawingPart;
class Resources;
class Troops;
enum class ResourceTypeId : int32_t;
enum class TroopsOrderId : int32_t;

class GeneralsSquad : public Object {
    VANTREL_OBJECT(GeneralsSquad)
    List<int64_t> GeneralIds;

    GeneralsSquad() = default;
    explicit GeneralsSquad(List<int64_t> generalIds) : GeneralIds(std::move(generalIds)) {}
    bool Has(int64_t generalId) const { return GeneralIds && GeneralIds.Contains(generalId); }
};

/// Generals of another player that take part in a joint attack.
class SupportGeneralsSquad : public Object {
    VANTREL_OBJECT(SupportGeneralsSquad)
    int64_t OwnerId = 0;
    Ref<GeneralsSquad> Squad;
};

/// Troops of another player that take part in a joint attack.
class SupportTroops : public Object {
    VANTREL_OBJECT(SupportTroops)
    int64_t OwnerUserId = 0;
    Ref<vantrel::Troops> Troops;
};

/// The troops, generals and resources of a unit. Null lists are treated like empty ones.
class TroopsPayload : public Object {
    VANTREL_OBJECT(TroopsPayload)
    TroopsOrderId Order{};
    Ref<vantrel::Troops> Troops;  // of the unit's owner
    List<Ref<vantrel::SupportTroops>> SupportTroops;  // one entry for each player
    Ref<vantrel::GeneralsSquad> GeneralsSquad;  // of the unit's owner
    List<Ref<SupportGeneralsSquad>> SupportGenerals;
    List<Ref<const DrawingPart>> DrawingParts;  // brought home after an attack
    bool RobResources = false;
    Ref<vantrel::Resources> Resources;  // stolen in an attack, while the unit returns home
    std::optional<int32_t> SlotId;
    std::optional<double> Screws;
    std::optional<ResourceTypeId> PrioritizedRobberyResourceType;  // the resource that is robbed first

    bool HasOwnerTroops() const;
    bool HasSupportTroops() const { return !SupportTroops.IsNullOrEmpty(); }
    bool HasSupportGenerals() const { return !SupportGenerals.IsNullOrEmpty(); }
    bool HasSupport() const { return HasSupportTroops() || HasSupportGenerals(); }
    bool HasNonSupportGenerals() const { return GeneralsSquad && !GeneralsSquad->GeneralIds.IsNullOrEmpty(); }
    bool HasGenerals() const { return HasNonSupportGenerals() || HasSupportGenerals(); }
    bool HasSupportGenerals(int64_t ownerUserId) const;
    bool IsSupportedBy(int64_t userId) const { return GetSupportTroops(userId) || HasSupportGenerals(userId); }
    Ref<vantrel::SupportTroops> GetSupportTroops(int64_t userId) const;
    bool HasNonSupportGeneral(int64_t generalId) const { return GeneralsSquad && GeneralsSquad->Has(generalId); }
    bool HasSupportGeneral(int64_t ownerId, int64_t generalId) const;
    /// Returns a copy that shares the lists and objects of this payload.
    Ref<TroopsPayload> ShallowCopy() const { return New<TroopsPayload>(*this); }
};

}
