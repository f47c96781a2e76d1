#include "model/market/SkinCommands.h"

#include <algorithm>

#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "model/analytics/AdvertisingEvents.h"
#include "model/config/StaticData.h"
#include "model/economy/ShopWrapper.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/EffectWrapper.h"
#include "model/map/UserNoteManager.h"
#include "model/market/BlackMarketNotifications.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "model/quests/QuestCompletion.h"
#include "model/sector/SectorSkinType.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/TemporarySkin.h"
#include "model/sector/UserCitySkinData.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

VANTREL_TYPE(ActivateTemporarySkinInput, Object, FIELD(SkinTemplateId, "i"))
VANTREL_TYPE(ActivateTemporarySkinOutput, Object, FIELD(ActivatedEffects, "e"))

static Ref<const SectorSkinType> FindSkin(int32_t id) {
    const auto& types = StaticData::Current()->SectorSkinTypes;
    return types ? types.FirstOrDefault([&](const auto& type) { return type->Id == id; }) : nullptr;
}

BuySectorSkinCmd::BuySectorSkinCmd(const Ref<const SectorSkinType>& type)
    : UserEditCmd("BuyCitySkin", type->Id), _payment(FirebaseItemCategory::BuyCitySkin) {
    EventCategory = EventCategory::Shop;
}

/// Checks if the player can buy this skin, which changes how the player's base looks and can make the base stronger.
/// The skin must be on sale now, the player must not own it yet, and the player's level must be high enough.
void BuySectorSkinCmd::Validate(const UserReadGuard& user, const int32_t& skinTypeId) {
    const auto type = FindSkin(skinTypeId);
    if (!type) throw ClientLogicException(ErrorCode::CitySkin_NotFound, "Скин сектора не найден.");
    if (user.Sector().HasSkin(skinTypeId))
        throw ClientLogicException(ErrorCode::CitySkin_AlreadyPurchased, "Ты уже купил этот скин.");
    const auto status = static_cast<SectorSkinTypeStatuses>(type->Status);
    const bool isSold = status != SectorSkinTypeStatuses::Invisible && status != SectorSkinTypeStatuses::ForceDisabled;
    if (!isSold || type->DateExpires < AppModel::ServerTime().UtcNow())
        throw ClientLogicException(ErrorCode::CitySkin_Expired, "Акция закончилась и этот скин больше не продается.");
    // In spite of its name, the game also uses this error code if the player's level is too low.
    if (user.Experience().Level() < type->RequiredLevel)
        throw ClientLogicException(
            ErrorCode::CitySkin_AlreadyPurchased,
            Format("Для покупки этого скина необходимо достигнуть {0} уровня.", type->RequiredLevel));
    _payment.Require(user, user.Shop().GetSectorSkinPrice(*type), "Not enough resources to buy skin");
}

/// Takes the price and adds the skin before the server has answered. Put() adds the skin to the list and returns the
/// undo step.
void BuySectorSkinCmd::PreEdit(UserEditGuard& user, const int32_t& skinTypeId) {
    if (!user.Sector().SkinData()) user.Sector().SetSkinData(UserCitySkinData::BuildNew());
    auto& purchasedSkins = user.Sector().SkinData()->PurchasedSkinTypeIds;
    if (!purchasedSkins) purchasedSkins = List<int32_t>::New();
    // Undo steps run in reverse order. So this one notifies the screens after the other steps have removed the skin.
    AddUndo([](UserEditGuard& user) { user.Sector().OnSkinChanged.Enqueue(); });
    AddUndo(Put(purchasedSkins, skinTypeId));
    AddUndo(_payment.Pay(user));
    user.Sector().OnSkinChanged.Enqueue();
}

void BuySectorSkinCmd::Edit(UserEditGuard& user, const int32_t&) { QuestCompletionFeature::TryComplete(user); }

void BuySectorSkinCmd::Finish(UserEditGuard& user, const int32_t&) {
    user.Notifications().Enqueue(New<BlackMarketSkinBoughtNotification>());
    _payment.Report();
}

SelectSectorSkinCmd::SelectSectorSkinCmd(int32_t skinTypeId) : UserEditCmd("SelectCitySkin", skinTypeId) {
    EventCategory = EventCategory::Shop;
}

void SelectSectorSkinCmd::Validate(const UserReadGuard& user, const int32_t& skinTypeId) {
    if (skinTypeId == SectorSkinType::DefaultId) return;
    if (!FindSkin(skinTypeId))
        throw ClientLogicException(ErrorCode::CitySkin_AlreadyPurchased, "Скин сектора не найден.");
    if (!user.Sector().HasSkin(skinTypeId))
        throw ClientLogicException(ErrorCode::CitySkin_AlreadyPurchased, "Ты не купил этот скин.");
}

void SelectSectorSkinCmd::PreEdit(UserEditGuard& user, const int32_t& skinTypeId) {
    const auto data = user.Sector().SkinData();
    if (!data) return;
    AddUndo([](UserEditGuard& user) { user.Sector().OnSkinChanged.Enqueue(); });
    AddUndo(Change(*data, &UserCitySkinData::CurrentSkinTypeId, std::max(skinTypeId, SectorSkinType::DefaultId)));
    user.Sector().OnSkinChanged.Enqueue();
}

ActivateTemporarySkinCmd::ActivateTemporarySkinCmd(int64_t skinTemplateId)
    : UserEditCmd("TemporarySkinManager.ActivateTempSkin",
                  MakeInput<ActivateTemporarySkinInput>([&](auto& input) { input.SkinTemplateId = skinTemplateId; })) {}

/// Checks that the player has this temporary skin for the base, and that no other temporary skin is active.
void ActivateTemporarySkinCmd::Validate(const UserReadGuard& user, const Input& input) {
    if (!Features()->BlackMarket->TemporarySkinsEnabled)
        throw ClientLogicException("Functionality is currently disabled");
    if (user.Sector().HasActiveSkin()) throw ClientLogicException("Temp skin is already activated");
    const auto data = user.Sector().TempSkinData();
    if (!data || !data->SkinBoxes || !data->SkinBoxes.ContainsKey(input->SkinTemplateId))
        throw ClientLogicException("Temp skin not found");
}

void ActivateTemporarySkinCmd::Edit(UserEditGuard& user, const Input&, const Output& output) {
    if (output->ActivatedEffects)
        for (const auto& effect : output->ActivatedEffects) user.Effect().AddOrMergeEffect(effect);
}

void ActivateTemporarySkinCmd::Finish(UserEditGuard& user, const Input&, const Output& output) {
    if (output->ActivatedEffects.IsNullOrEmpty()) return;
    AppModel::UserNotes().Update(user.Id(), user.Effect().EffectItems());
    user.Effect().UpdateDependents(user, user.Normalization().Time());
}

}
