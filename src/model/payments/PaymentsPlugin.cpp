#include "model/payments/PaymentsPlugin.h"

#include "base/Exception.h"
#include "base/Number.h"
#include "base/Register.h"
#include "base/text/Format.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "core/device/DeviceReceivers.h"
#include "json/JsonMain.h"
#include "model/payments/StoreRecords.h"
#include "system/Device.h"
#include "system/System.h"

namespace vantrel {

namespace {

constinit Logger Log("AndroidPaymentsPlugin");

constexpr char PurchasePluginReceiverName[] = "PurchasePluginReceiver";
constexpr char NativePluginName[] = "com.orvandi.billing.PurchaseHelper";

class SuccessPurchaseResponse : public Object {
    VANTREL_OBJECT(SuccessPurchaseResponse)
    String PurchaseJson;
    String Signature;
    String PriceAmount;
    String PriceCurrencyCode;
};
VANTREL_TYPE(SuccessPurchaseResponse, Object,
    FIELD(PurchaseJson, "p"),
    FIELD(Signature, "s"),
    FIELD(PriceAmount, "a"),
    FIELD(PriceCurrencyCode, "c"))

class StoreErrorResponse : public Object {
    VANTREL_OBJECT(StoreErrorResponse)
    int32_t Code = 0;
    String Message;
};
VANTREL_TYPE(StoreErrorResponse, Object,
    FIELD(Code, "c"),
    FIELD(Message, "m"))

String OrNull(const String& text) { return text.IsNull() ? "null" : text; }

/// Sets the product's price text, for example "4.99 USD" for the amount "4990000". The store gives `PriceAmount` in
/// millionths of the currency. Returns false if `PriceAmount` isn't an integer.
bool TryFormatPrice(Product& product, const String& currency) {
    int64_t millionths;
    if (!TryParse(product.PriceAmount.ViewOrEmpty(), millionths)) return false;
    product.PriceCurrencyCode = currency;
    product.Price = Format(AppModel::GetCurrentCulture(), "{0:N2} {1}", static_cast<double>(millionths) / 1'000'000,
                           currency == "JPY" ? String("円") : currency);
    return true;
}

/// Reads a product of the store from an object of the Android plugin. If the price can't be converted, uses the price
/// text of the store. Returns null if a call to the device fails.
Ref<Product> ToProduct(const DeviceObject& object) {
    const auto getText = [&](const char* getter) { return object.Call(getter).To<String>(); };
    try {
        auto product = New<Product>();
        product->Type = getText("getType");
        product->Sku = getText("getSku");
        product->FormattedPrice = getText("getPrice");
        product->Title = getText("getTitle");
        product->Description = getText("getDescription");
        product->PriceAmount = getText("getPriceAmount");
        const auto currency = getText("getPriceCurrencyCode");
        if (!TryFormatPrice(*product, currency)) {
            product->Price = product->FormattedPrice;
            Log.ErrorFormat("Product: can't parse amount [Amount = {0}; Currency: {1}]", OrNull(product->PriceAmount),
                            OrNull(currency));
        }
        return product;
    } catch (...) {
        Log.Error("Something going wrong in creating new Product. Check vending plugin.", ExceptionRef::Current());
        return nullptr;
    }
}

/// Sets the order id of a test purchase, because the store sets it only for real purchases. The game needs the id to
/// distinguish purchases. Uses the id of the billing service's transaction, or the store's signature if this id is
/// missing. Both are different for each purchase.
void InitOrderIdIfNeed(Purchase& purchase) {
    if (!String::IsNullOrEmpty(purchase.OrderId)) return;
    Log.InfoFormat("Purchase: [Product:{0}]", purchase.ProductId);
    Log.Error("Transaction id of purchase is null or empty! Seems like Test purchase");
    try {
        purchase.OrderId = JsonMain::FromJsonStr<DeveloperPayload>(purchase.DeveloperPayload)->BillingTxId;
    } catch (const std::exception&) {
        Log.Error("DeveloperPayload. Cannot cast from source type to destination type");
    }
    if (String::IsNullOrEmpty(purchase.OrderId)) purchase.OrderId = purchase.Signature;
}

/// Reads a purchase from an object of the Android plugin. The plugin doesn't say what the player has paid, so the price
/// comes from `products`, the products of the store. Returns null if the purchase can't be parsed. The caller can then
/// continue with the next purchase.
Ref<Purchase> ToPurchase(const DeviceObject& object, const List<Ref<Product>>& products) {
    try {
        const auto json = object.Call("getOriginalJson").To<String>();
        const auto purchase = JsonMain::FromJsonStr<Purchase>(json);
        if (!purchase) return nullptr;
        purchase->OriginalJson = json;
        purchase->Signature = object.Call("getSignature").To<String>();
        const auto& id = purchase->ProductId;
        const auto isBoughtProduct = [&](const auto& each) { return String::EqualsIgnoreCase(each->Sku, id); };
        if (const auto product = products ? products.FirstOrDefault(isBoughtProduct) : nullptr) {
            purchase->PriceAmount = product->PriceAmount;
            purchase->PriceCurrencyCode = product->PriceCurrencyCode;
        }
        InitOrderIdIfNeed(*purchase);
        return purchase;
    } catch (...) {
        Log.Error("A purchase of the store can't be read", ExceptionRef::Current());
        return nullptr;
    }
}

/// Reads the array in a static field of the Android plugin and converts its elements with `convert`. Leaves out
/// elements for which `convert` returns null. Returns null if the array is empty.
template <class T, class Convert>
List<Ref<T>> ReadObjects(const char* field, Convert convert) {
    const auto value = System::Device().Call(NativePluginName, field);  // Call() can also read fields
    const auto array = value.ToObject().Cast<DeviceArray>();
    if (!array || array->Items.Count() == 0) return nullptr;
    auto items = List<Ref<T>>::New();
    for (const auto& object : array->Items)
        if (const auto item = convert(*object)) items.Add(item);
    return items;
}

/// Converts an error of the Android store into one that the game can show to the player. Errors that the game doesn't
/// know get `defaultCode`. Logs the error, unless the player has cancelled the purchase or the store is unavailable.
PaymentError ToError(const String& json, EPaymentErrorCode defaultCode) {
    if (String::IsNullOrEmpty(json)) {
        Log.Error("PaymentsAndroidReceiver: empty responce");
        return {defaultCode, "", nullptr};
    }
    Ref<StoreErrorResponse> response;
    try {
        response = JsonMain::FromJsonStr<StoreErrorResponse>(json);
    } catch (...) {
        const auto e = ExceptionRef::Current();
        Log.Error("The store's error can't be read", e);
        return {defaultCode, "", e};
    }
    if (!response) response = New<StoreErrorResponse>();

    constexpr int32_t Cancelled = -1005, Unavailable = 3, AlreadyOwned = 7;  // error codes of the plugin
    const auto text = Format("Code = {0}\nMessage = {1}", response->Code,
                             response->Message.IsNull() ? String("empty message") : response->Message);
    auto code = defaultCode;
    if (response->Code == Cancelled) code = EPaymentErrorCode::InAppUserCancelled;
    if (response->Code == Unavailable) code = EPaymentErrorCode::InAppBillingUnavailable;
    if (response->Code == AlreadyOwned) code = EPaymentErrorCode::InAppItemAlreadyOwned;
    const bool isExpected = response->Code == Cancelled || response->Code == Unavailable;
    if (!isExpected)
        Log.ErrorFormat("PaymentsAndroidReceiver_code_{0}. Message = {1}", response->Code, text);
    return {code, response->Message, ExceptionRef::Of(Exception(text))};
}

class AndroidPaymentsReceiver : public Object {
    VANTREL_OBJECT(AndroidPaymentsReceiver)
    Weak<IPaymentEventsProcessor> Processor;

    void OnInitCompleteSuccess() { Target()->OnInitCompleteSuccess(); }
    void OnInitFailed(const String& json) { Target()->OnInitFailed(ToError(json, EPaymentErrorCode::InAppInitFailed)); }
    /// Reads the products and purchases that the store has loaded.
    void OnInventoryLoadSuccess() {
        List<Ref<Product>> products;
        List<Ref<Purchase>> purchases;
        try {
            products = ReadObjects<Product>("ProductDetails", &ToProduct);
            purchases = ReadObjects<Purchase>(
                "Purchases", [&](const DeviceObject& object) { return ToPurchase(object, products); });
        } catch (...) {
            const auto e = ExceptionRef::Current();
            Log.Error("Something going wrong in parsing Inventory or Purchase array from native plugin.", e);
            // Report a failure, because the shop would wait forever otherwise.
            return Target()->OnStoreLoadFailed({EPaymentErrorCode::InAppInventoryLoadFailed, e->Message(), e});
        }
        Target()->OnStoreProductsLoadSuccess(products);
        Target()->OnStorePurchasesLoadSuccess(purchases);
    }
    void OnInventoryLoadFailed(const String& json) {
        Target()->OnStoreLoadFailed(ToError(json, EPaymentErrorCode::InAppInventoryLoadFailed));
    }
    /// Reads a new purchase and reports it to the game. If the store's report contains no purchase, the list stays
    /// null, and the game asks the store for its purchases again.
    void OnPurchaseSuccess(const String& json) {
        List<Ref<Purchase>> purchases;
        try {
            if (const auto purchase = ReadPurchase(json)) purchases = {purchase};
        } catch (...) {
            // Only report the error. The purchase isn't lost, because the store reports it again at the next sign-in.
            const auto e = ExceptionRef::Current();
            Log.Error("A new purchase can't be read", e);
            return Target()->OnPurchaseFailed({EPaymentErrorCode::InAppPurchaseError, e->Message(), e});
        }
        Target()->OnPurchasesSuccess(purchases);
    }
    void OnPurchaseFailed(const String& json) {
        Target()->OnPurchaseFailed(ToError(json, EPaymentErrorCode::InAppPurchaseError));
    }
    void OnConsumeSuccess() { Target()->OnConsumeSuccess(); }
    void OnConsumeFailed(const String& json) {
        Target()->OnConsumeFailed(ToError(json, EPaymentErrorCode::InAppConsumeFailed));
    }
    void OnErrorOccurred(const String& json) {
        Target()->OnErrorOccurred(ToError(json, EPaymentErrorCode::InAppPurchaseError));
    }

private:
    Ref<IPaymentEventsProcessor> Target() const { return Processor.Lock(); }

    static Ref<Purchase> ReadPurchase(const String& json) {
        const auto response = JsonMain::FromJsonStr<SuccessPurchaseResponse>(json);
        const auto purchase = response ? JsonMain::FromJsonStr<Purchase>(response->PurchaseJson) : nullptr;
        if (!purchase) return nullptr;
        purchase->OriginalJson = response->PurchaseJson;
        purchase->Signature = response->Signature;
        purchase->PriceAmount = response->PriceAmount;
        purchase->PriceCurrencyCode = response->PriceCurrencyCode;
        InitOrderIdIfNeed(*purchase);
        if (String::IsNullOrEmpty(purchase->PriceAmount) || String::IsNullOrEmpty(purchase->PriceCurrencyCode))
            Log.ErrorFormat("PaymentsAndroidReceiver: empty additional data [Amount = {0}; Currency: {1}]",
                            OrNull(purchase->PriceAmount), OrNull(purchase->PriceCurrencyCode));
        return purchase;
    }
};
VANTREL_TYPE(AndroidPaymentsReceiver, Object,
    METHOD(OnInitCompleteSuccess),
    METHOD(OnInitFailed),
    METHOD(OnInventoryLoadSuccess),
    METHOD(OnInventoryLoadFailed),
    METHOD(OnPurchaseSuccess),
    METHOD(OnPurchaseFailed),
    METHOD(OnConsumeSuccess),
    METHOD(OnConsumeFailed),
    METHOD(OnErrorOccurred))

class AndroidPaymentsPlugin : public Implements<Object, IPaymentsPlugin> {
public:
    /// Connects to the plugin on the Android device. The plugin reports its results to `processor`.
    void Initialize(const Ref<IPaymentEventsProcessor>& processor) override {
        if (_isInitialized) return;
        if (!processor) throw ArgumentNullException("processor");
        auto receiver = New<AndroidPaymentsReceiver>();
        receiver->Processor = processor;
        DeviceReceivers::Add(PurchasePluginReceiverName, receiver);
        Call("Init", {Value::Of(PurchasePluginReceiverName)});
        _isInitialized = true;
    }
    bool CanMakePurchases() override { return Call("CanMakePurchases").To<bool>(); }
    void LoadStore(const List<String>& ids) override { Call("LoadStore", {Value::Of(String::Join(";", ids))}); }
    // PurchaseItem(), PurchaseSubscription() and UpdateSubscription() open the store's purchase dialog. `payload` is a
    // `DeveloperPayload` as JSON, which the store returns with the purchase. `hash` is a hash of the player's id, by
    // which the store recognises the player.
    void PurchaseItem(const String& productId, const String& payload, const String& hash) override {
        Call("PurchaseItem", {Value::Of(productId), Value::Of(payload), Value::Of(hash)});
    }
    void PurchaseSubscription(const String& productId, const String& payload, const String& hash) override {
        constexpr const char* NoOldProduct = "";  // the player has no subscription that the new one replaces
        UpdateSubscription(productId, NoOldProduct, payload, hash);
    }
    void UpdateSubscription(const String& productId, const String& oldProductId, const String& payload,
                            const String& hash) override {
        Call("PurchaseSubscription",
             {Value::Of(productId), Value::Of(payload), Value::Of(hash), Value::Of(oldProductId)});
    }
    void ConsumeItem(const String& productId) override { Call("ConsumeItem", {Value::Of(productId)}); }
    // The Android store has no common receipt for all purchases. Each purchase has its own signature.
    String GetReceipt() override { return nullptr; }
    void UpdateReceipt() override {}

private:
    static Value Call(const char* method, std::initializer_list<Value> arguments = {}) {
        return System::Device().Call(NativePluginName, method, arguments);
    }

    bool _isInitialized = false;
};

}

/// Returns the store of the Android device, or null if the game doesn't run on such a device.
Ref<IPaymentsPlugin> PaymentsPlugin::Create() {
    try {
        System::Device().GetClass(NativePluginName);
    } catch (const DeviceException&) {
        return nullptr;
    }
    return New<AndroidPaymentsPlugin>();
}

}
