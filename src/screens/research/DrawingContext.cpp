#include "screens/research/DrawingContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/config/TechnologyTypeInfo.h"
#include "model/economy/DrawingPart.h"
#include "model/economy/DrawingWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/market/BuyBlackMarketOfferCmd.h"
#include "model/player/Buyable.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/UserReadGuard.h"
#include "screens/purchase/MiniBankHelper.h"
#include "screens/research/TechInfoContext.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

VANTREL_TYPE(DrawingContext, Context, FIELD(IsCollected), FIELD(PartNumber), FIELD(Price), METHOD(OnClick))

List<DrawingContext::Data> DrawingContext::GetParts(const UserReadGuard& user, const SceneObject& technology) {
    auto parts = List<Data>::New();
    const auto type = technology.Type();
    const auto drawing = StaticData::GetDrawingForTechnology(type->Id);
    const bool isStarted = technology.Level() > 0 || technology.InProgress();
    const bool needsDrawing = drawing && drawing->DrawingInfo && TechnologyWrapper::TechnologyRequiresDrawings(*type);
    if (isStarted || !needsDrawing || user.Drawings().HasCompleteDrawing(drawing->Id)) return parts;
    DrawingPart part;
    part.TypeId = drawing->Id;
    for (part.Part = 0; part.Part < drawing->DrawingInfo->PartsCount; ++part.Part) {
        const int32_t partNumber = part.Part + 1;
        parts.Add({type, partNumber, user.Drawings().HasDrawingPart(part)});
    }
    return parts;
}

/// Shows one part of a technology's drawing. If the player doesn't have this part and it is for sale, also shows its
/// price.
void DrawingContext::Set(const UserReadGuard& user, const Data& data) {
    _technology = data.Technology;
    IsCollected.Set(data.IsCollected);
    PartNumber.Set(data.PartNumber);
    const auto& price = StaticData::GetDrawingForTechnology(_technology->Id)->DrawingInfo->PricePerPart;
    if (IsCollected || !price)
        Price->Set(nullptr);
    else
        Price->SetPrice(user, price);
}

/// Returns true if the player has researched all technologies that this one requires. Other missing things, such as
/// buildings, don't matter.
static bool HasPreviousTechnologies(const SceneObjectType& technology) {
    const auto user = AppModel::ReadUser();
    const auto object = user.Technologies()[technology.Id];
    const auto missing = object ? object->Buyable().MissingObjects : nullptr;
    const auto isTechnology = [](const auto& required) {
        const auto type =
            required->RequiredType == RequiredType::SceneObject ? StaticData::GetObjectType(required->TypeId) : nullptr;
        return type && type->IsTechnology();
    };
    return !missing || !missing.Any(isTechnology);
}

/// Buys this part of the drawing after a confirmation. Shows a message instead if the part isn't for sale, or if the
/// player must first research the previous technologies. This second condition doesn't apply to parts that cost black
/// crystals.
void DrawingContext::OnClick() {
    if (IsCollected || !Price->Resources()) return;
    const auto showMessage = [](const char* key) { AppViewModel::Dialogs()->OpenMessageBox(Localized(key)); };
    // This is the only part that the player can't buy, but gets as the reward of a quest.
    const bool isQuestReward = TechnologyTypeId{_technology->Id} == TechnologyTypeId::Airbase && PartNumber == 2;
    if (isQuestReward) return showMessage("forms-techInfo-drawings-questDrawing");
    const auto price = Price->Resources()->Clone();
    if (price->BlackCrystals <= 0 && !HasPreviousTechnologies(*_technology))
        return showMessage(TechInfoContext::IsFutureTechnology(_technology->Id)
                               ? "forms-techInfo-drawing-needPrevFutureTechnologies"
                               : "forms-techInfo-drawing-needPrevTechnologies");
    const auto order = New<BuyBlackMarketOfferInput>();
    order->TypeId = StaticData::GetDrawingId(_technology->Id);
    order->Number = PartNumber - 1;  // the server counts the parts from 0
    MiniBankHelper::ValidatePurchase(
        {.Price = price,
         .OnOkCallback = DoLater(New<BuyBlackMarketOfferCmd>(order)),
         .DescriptionText = Localized(price->GoldMoney > 0 ? "popup-techInfo-buyDrawingDescription"
                                                           : "popup-techInfo-buyDrawingForProtoCrystalsDescription"),
         .AlwaysAsks = true});
}

}
