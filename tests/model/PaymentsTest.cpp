/*
 * Plays purchases through from the start of a payment to its consumption, with a simulated app
 * store, a game server and its billing service. A sale goes from the client to the store, which
 * reports it; the client passes it to the billing service, and once the refreshed state shows the
 * credit, the client consumes the purchase. The tests break this chain with faults, restarts,
 * repeated reports and parallel threads, then compare what the store charged with what the server
 * credited. Most tests hold the client's threads back and run their work step by step, so an
 * interruption falls on a chosen point.
 */
#include "model/payments/PaymentsManager.h"

#include <atomic>
#include <random>
#include <thread>

#include "base/text/Format.h"
#include "core/EventSubscriber.h"
#include "core/UserEventQueue.h"
#include "core/device/DeviceReceivers.h"
#include "json/JsonMain.h"
#include "model/market/SubscriptionSettings.h"
#include "model/market/UserPromotionOffer.h"
#include "model/market/UserSubscriptionData.h"
#include "model/payments/BillingSettings.h"
#include "model/payments/BillingWrapper.h"
#include "model/payments/Products.h"
#include "model/payments/StartPayCmd.h"
#include "model/payments/StartSubscriptionCmd.h"
#include "model/payments/StoreRecords.h"
#include "model/payments/UserBillingData.h"
#include "model/player/Deposit.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserStatsData.h"
#include "model/settings/ShopSettings.h"
#include "services/game/BaseGameCmd.h"
#include "services/settings/DeviceData.h"
#include "support/FromNames.h"
#include "support/GameServerFixture.h"
#include "support/HeldThreads.h"
#include "support/WebServer.h"
#include "system/Device.h"

namespace vantrel {
namespace {

// Each message of the simulated store goes to this receiver, so the name must be the one under
// which the client listens.
constexpr char Receiver[] = "PurchasePluginReceiver";

/// Simulates the app store of a device. `held` contains the purchases that aren't consumed yet.
class Store {
public:
    explicit Store(const Ref<Device>& device) : _device(device) {
        // The handler keeps a pointer to this store, so the store must not be moved while the
        // device can still call it.
        device->SetClass("com.orvandi.billing.PurchaseHelper",
                         New<DeviceObject>([this](const String& method, std::span<const Value> arguments) {
                             std::vector<String> texts;
                             for (const auto& each : arguments) texts.push_back(each.ToString());
                             return Do(method, texts);
                         }));
    }

    /// Reports the last purchase to the client. A store may do this several times.
    void Report() {
        // There must be at least one purchase that isn't consumed.
        const auto& purchase = held.back();
        // The purchase is a JSON text inside the JSON of the message, so the client has to parse
        // twice.
        const auto response =
            Dictionary<String, String>{{"p", Json(purchase)}, {"s", "signed"}, {"a", "990000"}, {"c", "USD"}};
        _device->SendMessage(Receiver, "OnPurchaseSuccess", JsonMain::ToJsonStr(response));
    }

    struct Item {
        // If `order` is null, the store hands the purchase out as unreadable text.
        String product, order, payload;
    };
    std::vector<Item> held;
    // Each entry is the method followed by its arguments, separated by spaces, such as
    // "ConsumeItem gold.1". Plain queries aren't recorded.
    std::vector<std::string> calls;
    // Counts the sales and also numbers the orders. Consuming doesn't lower it, so it can be
    // compared with the number of credited purchases.
    int charged = 0;
    bool isReady = true;
    bool isSilent = false;  // sells without informing the client
    bool failsToConsume = false;

private:
    static String Json(const Item& item) {
        const auto purchase = New<Purchase>();
        purchase->ProductId = item.product;
        purchase->OrderId = item.order;
        purchase->DeveloperPayload = item.payload;
        return JsonMain::ToJsonStr(purchase);
    }

    Value Do(const String& method, const std::vector<String>& arguments) {
        // The three queries return before the call is recorded, so the tests can count the actions
        // alone.
        if (method == "CanMakePurchases") return Value::Of(isReady);
        // The second amount is no number on purpose, and products other than these two are unknown
        // to the store.
        if (method == "ProductDetails") return Array({{"gold.1", "990000"}, {"gold.2", "many"}}, &ToProduct);
        if (method == "Purchases") return Array(held, &ToPurchase);
        calls.push_back(std::string(method.View()));
        for (const auto& each : arguments) calls.back().append(" ").append(each.View());
        if (method == "LoadStore") _device->SendMessage(Receiver, "OnInventoryLoadSuccess", "");
        if (method == "PurchaseItem" || method == "PurchaseSubscription") Sell(arguments[0], arguments[1]);
        if (method == "ConsumeItem") Consume(arguments[0]);
        return {};
    }
    // A product that is still held can't be sold again. The store answers with the code 7 and
    // charges nothing.
    void Sell(const String& product, const String& payload) {
        for (const auto& each : held)
            if (each.product == product)
                return _device->SendMessage(Receiver, "OnPurchaseFailed", R"({"c":7,"m":"owned"})");
        // The purchase is kept before it is reported, so it exists even if the client never hears
        // of it. The first order is "GPA.1".
        held.push_back({product, Format("GPA.{0}", ++charged), payload});
        if (!isSilent) Report();
    }
    void Consume(const String& product) {
        // The purchase stays in the store if consuming fails.
        if (failsToConsume) return _device->SendMessage(Receiver, "OnConsumeFailed", "{}");
        std::erase_if(held, [&](const auto& each) { return each.product == product; });
        _device->SendMessage(Receiver, "OnConsumeSuccess", "");
    }

    template <class Items, class Convert>
    static Value Array(const Items& items, Convert convert) {
        auto objects = List<Ref<DeviceObject>>::New();
        for (const auto& item : items) objects.Add(convert(item));
        return Value::OfObject(New<DeviceArray>(objects));
    }
    // A template can't deduce its type from a list in braces, so this overload turns the list into
    // a vector first.
    static Value Array(std::initializer_list<std::pair<const char*, const char*>> items,
                       Ref<DeviceObject> (*convert)(const std::pair<const char*, const char*>&)) {
        return Array(std::vector(items), convert);
    }
    static Ref<DeviceObject> ToProduct(const std::pair<const char*, const char*>& item) {
        // The item is copied into the handler, because the client may call the getters after the
        // list is gone.
        return New<DeviceObject>([item](const String& getter, std::span<const Value>) {
            if (getter == "getSku") return Value::Of(item.first);
            if (getter == "getPriceAmount") return Value::Of(item.second);
            // Getters that aren't named here, such as that of the displayed price, get the last
            // text.
            return Value::Of(getter == "getPriceCurrencyCode" ? "USD" : "as the store says");
        });
    }
    static Ref<DeviceObject> ToPurchase(const Item& item) {
        return New<DeviceObject>([item](const String& getter, std::span<const Value>) {
            // Every getter returns broken JSON, so the client can't parse this purchase.
            if (item.order.IsNull()) return Value::Of("{torn");
            return getter == "getOriginalJson" ? Value::Of(Json(item)) : Value::Of("signed");
        });
    }

    const Ref<Device> _device;
};

/// A test with an app store, the game server and its billing service. The client only works during `Settle`.
class PaymentsTest : public GameServerFixture {
protected:
    PaymentsTest() {
        _popups.SubscribeSync<GlobalEventGameCmdError>("test", [&](const GlobalEventGameCmdError& error) {
            ++popups;
            buttons = error.Buttons;
        });
        _popups.SubscribeSync<GlobalEventHttpCmdError>("test", [&](const GlobalEventHttpCmdError&) { ++popups; });
        Begin();
    }
    ~PaymentsTest() override { DeviceReceivers::Reset(); }

    // Signs the client in and prepares it for payments. Restart calls it again, so it may only
    // contain what a new start of the program needs.
    void Begin() {
        DeviceReceivers::Start();
        MainThread::AddSubscriber(Ref<IEvents>(&AppModel::UserEvents()));
        const auto phone = New<DeviceData>();
        // The type of the device makes the client use the app store. A device without it buys
        // without a store.
        phone->DeviceType = DeviceOSId::Android;
        AppModel::Settings().SetDevice(phone);
        SignIn({SignInParameter<SubscriptionSettings>("sub", R"({"Enabled":true,"PeriodInDays":30})")});
        const auto& payments = AppModel::Payments();
        // Appends a name to `raised` for each event. The handlers have to be added on each start,
        // because Restart resets the model that owns the events.
        const auto note = [&](const char* name, const UserEvent<>& event) {
            event.Subscribe([this, name](const UserReadGuard&) { raised.emplace_back(name); });
        };
        note("validated", payments.OnPurchasesValidated);
        note("failed", payments.OnPurchasesFailed);
        // From here on, work for other threads waits until a test runs it. The sign-in above is
        // done before that.
        threads = New<HeldThreads>();
        usingThreads.emplace(threads);
    }
    /// Kills the client with all running work, and starts it again.
    void Restart() {
        // The held threads are removed first, so their waiting work is never run, as when a
        // program is killed. The purchases in the store and the credits on the server remain.
        usingThreads.reset();
        AppModel::Reset();
        DeviceReceivers::Reset();
        MainThread::Reset();
        MainThread::InitOnMainThread();
        raised.clear();
        store.isSilent = false;
        Connect();
        Begin();
    }
    /// Runs all work of the client, until three frames bring no new work.
    void Settle() {
        // Work sets the counter back to 0. After the last piece of work, there is the frame of the
        // same round and then two more, since a frame may start new work or deliver an answer.
        for (int idle = 0; idle < 3; ++idle) {
            while (threads->RunNext()) idle = 0;
            Frame();
        }
    }
    void LoadStore() {
        // The third product isn't known to the store, so the client will offer only the first two.
        const auto products = FromNames<List<Ref<IapProduct>>>(
            R"([{"Id":1,"ProductId":"gold.1","Amount":0.99},{"Id":2,"ProductId":"gold.2","Amount":5},
                {"Id":3,"ProductId":"unknown"}])");
        const auto subscriptions = FromNames<Dictionary<int32_t, Ref<SubscriptionDto>>>(
            R"({"1":{"Id":1,"BundleId":"silver.month","Type":1,"PeriodInMonths":1},
                "3":{"Id":3,"BundleId":"gold.month","Type":2,"PeriodInMonths":1}})");
        AppModel::Payments().LoadStore(products, subscriptions);
    }
    static Ref<StartPayCmd> Start(int product = 0) {
        return New<StartPayCmd>(AppModel::Payments().Products()[product],
                                StartPaymentInfo::FromCurrency(VirtualCurrencyType::GoldMoney));
    }
    void Buy() {
        Start()->Execute();
        Settle();
    }
    // Asks the server itself, so the result doesn't depend on what the client has already learned.
    Ref<UserGameData> ServerState() const {
        return JsonMain::FromJsonStr<User>(String(server.Get("state.wire")))->GameData;
    }
    /// Loads the state from the game server, which contains the credited purchases.
    void Refresh() {
        // The state is loaded before the editing begins, so the model isn't locked during the
        // request.
        const auto state = ServerState();
        AppModel::EditUser().UpdateOnFullUserRefresh(state);
        Settle();
    }
    int Credited() const {
        // The record and its list may be missing until the first credit, which counts as 0.
        const auto data = ServerState()->Get<UserBillingData>();
        return data && data->ClosedTransactions ? data->ClosedTransactions.Count() : 0;
    }
    // Compares only the beginning: "ConsumeItem" counts the calls for all products, "ConsumeItem
    // item.2" those for one.
    int CountCalls(const std::string& begin) const {
        const auto begins = [&](const auto& call) { return call.starts_with(begin); };
        return static_cast<int>(std::ranges::count_if(store.calls, begins));
    }

    const Ref<Device> device = New<Device>();
    const Using<Device> usingDevice{device};
    // Needs the device, so it must be declared after it.
    Store store{device};
    Ref<HeldThreads> threads;
    std::vector<std::string> raised;
    int popups = 0;
    ErrorDialogResult buttons{};

    // Optional, so that a test can return to real threads, and Restart can install new ones.
    std::optional<Using<IThreads>> usingThreads;

private:
    // Declared last and so destroyed first. The handlers write to the counters above, which must
    // outlive them.
    EventSubscriber _popups;
};

TEST_F(PaymentsTest, APurchaseEndsWhenTheGameServerHasCreditedIt) {
    LoadStore();
    Settle();
    // The ids of the products come first, then those of the subscriptions, joined by semicolons.
    // "unknown" is requested too, because only the answer shows that the store doesn't have it.
    EXPECT_EQ(store.calls[1], "LoadStore gold.1;gold.2;unknown;silver.month;gold.month");
    const auto products = AppModel::Payments().Products();
    ASSERT_EQ(products.Count(), 2);
    // The store's amount 990000 is shown as 0.99. "many" can't be converted, so the second product
    // shows the store's own text.
    EXPECT_EQ(products[0]->Price, "0.99 USD");
    EXPECT_EQ(products[1]->Price, "as the store says");

    Buy();
    ASSERT_EQ(store.held.size(), 1u);
    const auto payload = JsonMain::FromJsonStr<DeveloperPayload>(store.held[0].payload);
    EXPECT_EQ(payload->BillingTxId.Size(), 36);
    EXPECT_EQ(payload->UserSocialId, AppModel::Settings().GameServer()->Credentials()->UserSocialId);
    // The server has credited the purchase, but the client hasn't seen the new state yet and
    // therefore reports nothing.
    EXPECT_EQ(Credited(), 1);
    EXPECT_TRUE(raised.empty());

    // The second refresh shows the same credit again. It must neither consume the purchase nor
    // raise the event once more.
    Refresh();
    Refresh();
    EXPECT_TRUE(store.held.empty());
    EXPECT_EQ(CountCalls("ConsumeItem"), 1);
    EXPECT_EQ(raised, std::vector<std::string>{"validated"});
    EXPECT_FALSE(AppModel::Payments().HasPayments());
    EXPECT_EQ(popups, 0);
    // The same product can be bought again only because the first purchase was consumed. Otherwise
    // the store would refuse it as owned.
    Buy();
    EXPECT_EQ(store.charged, 2);
}

TEST_F(PaymentsTest, NothingIsLostOrCreditedTwiceWhenTheBillingServiceFails) {
    LoadStore();
    Settle();
    int bought = 0;
    // Some of these faults stop the request, others only spoil the answer. After a lost answer,
    // the server may have credited already, so sending the purchase again must not credit it
    // twice.
    for (const char* fault : {R"("Refuse": true)", R"("Status": 500)", R"("Code": 7)", R"("DropAnswer": true)",
                              R"("CutAfter": 5)"}) {
        SCOPED_TRACE(fault);
        // The parts combine to a list such as [{"Method": "billing.Process", "Refuse": true}].
        server.Post("faults", std::string(R"([{"Method": "billing.Process", )") + fault + "}]");
        Buy();
        EXPECT_EQ(store.held.size(), 1u);
        EXPECT_TRUE(AppModel::Payments().HasPayments());
        // Sends the purchases that the store still holds to the billing service again.
        AppModel::Payments().ProcessLost();
        Settle();
        Refresh();
        EXPECT_EQ(Credited(), ++bought);
        EXPECT_EQ(store.charged, bought);
        EXPECT_TRUE(store.held.empty());
        EXPECT_FALSE(AppModel::Payments().IsBusy());
    }
}

TEST_F(PaymentsTest, APurchaseSurvivesTheProgram) {
    // The client is killed during the sale, before it informs the billing service, or before it receives the answer.
    for (const int stage : {0, 1, 2}) {
        SCOPED_TRACE(stage);
        LoadStore();
        Settle();
        // In stage 0 the store sells but tells the client nothing, so only the list of purchases
        // can reveal the sale after the restart.
        store.isSilent = stage == 0;
        Start()->Execute();
        threads->RunNext();
        // The frames deliver the store's report to the client. The request to the billing service
        // then waits as work of a thread.
        if (stage > 0) Frame(), Frame();
        // Sends that request. The answer waits for a frame that never comes.
        if (stage > 1) threads->RunNext();
        ASSERT_EQ(store.held.size(), 1u);

        Restart();
        LoadStore();
        AppModel::Payments().ProcessLost();  // The store hasn't answered yet.
        Settle();
        Refresh();
        // Store and server keep their data over all stages, so the totals grow: 1 after stage 0, 2
        // after stage 1 and 3 after stage 2.
        EXPECT_EQ(Credited(), stage + 1);
        EXPECT_EQ(store.charged, stage + 1);
        EXPECT_TRUE(store.held.empty());
        EXPECT_EQ(raised, std::vector<std::string>{"validated"});
        EXPECT_EQ(popups, 0);
    }
}

/// Runs random purchases with random faults and restarts. In the end, each payment must be credited exactly once.
TEST_F(PaymentsTest, NoPurchaseIsLostOrCreditedTwiceInAnyOrderOfEvents) {
    const char* const faults[] = {"{\"Refuse\": true", "{\"DropAnswer\": true", "{\"Status\": 503", "{\"CutAfter\": 9",
                                  "{\"Code\": 4"};
    // The fixed seed makes each run choose the same steps, so a failure can be repeated.
    std::mt19937 random(7);
    for (int round = 0; round < 40; ++round) {
        SCOPED_TRACE(round);
        LoadStore();
        for (int step = 0; step < 60; ++step) {
            // Of 16 values, 3 start a purchase, 4 run work of a thread and 4 run a frame. The
            // other five each stand for one disturbance: a fault, a search for lost purchases, a
            // refresh, a repeated report, or a switch between failing and working consumption.
            const auto choice = random() % 16;
            if (choice < 3) {
                // The products are missing until the store has answered, so the first steps of a
                // round may have nothing to buy.
                if (!AppModel::Payments().Products().IsNullOrEmpty())
                    Start(random() % AppModel::Payments().Products().Count())->DisableErrorPopup()->Execute();
            } else if (choice < 7) {
                threads->RunNext();
            } else if (choice < 11) {
                Frame();
            } else if (choice == 11) {
                // The fault texts lack the closing brace, which follows with the method. The
                // pattern covers both the start and the processing of a payment.
                server.Post("faults", std::string("[") + faults[random() % 5] + R"(, "Method": "billing.*"}])");
            } else if (choice == 12) {
                AppModel::Payments().ProcessLost();
            } else if (choice == 13) {
                AppModel::EditUser().UpdateOnFullUserRefresh(ServerState());
            } else if (choice == 14) {
                if (!store.held.empty()) store.Report();
            } else {
                store.failsToConsume = !store.failsToConsume;
            }
        }
        // Kills the client with whatever work is still open, so each round begins with the
        // leftovers of the one before.
        Restart();
    }
    // All disturbances must end here, or the last search for lost purchases could fail too.
    server.Post("faults", "[]");
    store.failsToConsume = false;
    LoadStore();
    AppModel::Payments().ProcessLost();
    Settle();
    Refresh();
    // Makes sure that the random steps led to enough sales for the comparison below to mean
    // something.
    EXPECT_GT(store.charged, 10);
    EXPECT_EQ(Credited(), store.charged);
    EXPECT_TRUE(store.held.empty());
    EXPECT_FALSE(AppModel::Payments().HasPayments());
    EXPECT_FALSE(AppModel::Payments().IsBusy());
}

TEST_F(PaymentsTest, AnswersAndRefreshesMayComeOnAllThreadsAtOnce) {
    // Brings real threads back, so answers and refreshes can overlap in any order.
    usingThreads.reset();
    LoadStore();
    Frame();
    // Refreshes without a pause. A refresh may thus show a credit before the client has received
    // the answer of the billing service.
    std::jthread refreshes([&](const std::stop_token& over) {
        while (!over.stop_requested()) {
            const auto state = ServerState();
            AppModel::EditUser().UpdateOnFullUserRefresh(state);
        }
    });
    for (int bought = 1; bought <= 10; ++bought) {
        Start()->Execute();
        // The next purchase has to wait until this one is consumed, because the store doesn't sell
        // a held product again.
        Await([&] { return store.charged == bought && store.held.empty() && !AppModel::Payments().IsBusy(); });
    }
    // The refreshes must have ended before the totals are compared.
    refreshes.request_stop();
    refreshes.join();
    EXPECT_EQ(Credited(), 10);
    // One call for each purchase shows that an answer and a refresh together don't consume the
    // same purchase twice.
    EXPECT_EQ(CountCalls("ConsumeItem"), 10);
}

TEST_F(PaymentsTest, TwoStartsAtOnceSellOnce) {
    LoadStore();
    Settle();
    // The silent store leaves the first purchase open, so the second start meets a payment in
    // progress.
    store.isSilent = true;
    Start(0)->Execute();
    // This is a different product, which the store itself would sell. Only the client can prevent
    // the second sale.
    Start(1)->Execute();
    Settle();
    EXPECT_EQ(store.charged, 1);
    EXPECT_EQ(popups, 1);
    // While the first purchase is being consumed, no other one may start.
    store.Report();
    Settle();
    Refresh();
    EXPECT_TRUE(store.held.empty());
}

TEST_F(PaymentsTest, NothingIsSoldThatCouldNotBeCredited) {
    LoadStore();
    Settle();
    store.isReady = false;
    int errors = 0;
    // The store isn't ready, so the start has to fail before anything is sold, with a message and
    // a call of the handler.
    Start()->IfError([&] { ++errors; })->Execute();
    Settle();
    EXPECT_EQ(popups, 1);
    store.isReady = true;
    server.Post("faults", R"([{"Method": "billing.Start", "Status": 500}])");
    // Without the popup, only the handler learns of the error: the errors rise to 2 while the
    // popups stay at 1.
    Start()->DisableErrorPopup()->IfError([&] { ++errors; })->Execute();
    Settle();
    EXPECT_EQ(popups, 1);
    EXPECT_EQ(errors, 2);
    EXPECT_EQ(store.charged, 0);
    // The failed starts must not leave the client busy, or this purchase would be refused.
    Buy();
    EXPECT_EQ(store.charged, 1);
}

TEST_F(PaymentsTest, APurchaseThatCouldNotBeConsumedIsTriedAgain) {
    LoadStore();
    Settle();
    store.failsToConsume = true;
    Buy();
    Refresh();
    // The purchase is credited but still held, so the client must remember that it has to be
    // consumed.
    EXPECT_EQ(store.held.size(), 1u);
    EXPECT_TRUE(AppModel::Payments().HasPayments());
    store.failsToConsume = false;
    AppModel::Payments().ProcessLost();
    Settle();
    EXPECT_TRUE(store.held.empty());
    // The second attempt only consumes. The credit from before isn't repeated.
    EXPECT_EQ(Credited(), 1);
}

TEST_F(PaymentsTest, APurchaseThatTheStoreDoesntLetGoKeepsNoneOfTheOthers) {
    std::string asked;
    // The queue asks for a purchase to be consumed through this action, which only notes the order
    // here.
    const auto queue = New<ConsumeQueue>(
        Action<const Ref<Purchase>&>([&](const auto& purchase) { asked += purchase->ProductId.View(); }));
    for (const char* name : {"a", "b", "c"}) {
        const auto purchase = New<Purchase>();
        purchase->ProductId = purchase->OrderId = name;
        queue->Add(purchase);
    }
    // A failure must pass the turn on just as a success does. Here "a" fails and "b" is consumed,
    // and "c" must still be asked for.
    EXPECT_EQ(queue->OnFailed()->ProductId, "a");
    queue->OnConsumed();
    EXPECT_EQ(asked, "abc");
}

TEST_F(PaymentsTest, APurchaseThatCannotBeReadKeepsNoneOfTheOthers) {
    // The null order makes the first purchase unreadable. It comes first, so an error that ended
    // the loop would keep the second one from being credited.
    store.held = {{"torn", nullptr, ""}, {"gold.1", "GPA.9", R"({"t":"x"})"}};
    LoadStore();
    AppModel::Payments().ProcessLost();
    Settle();
    EXPECT_EQ(Credited(), 1);

    // A broken report is shown to the player, but it must not leave the client busy.
    device->SendMessage(Receiver, "OnPurchaseSuccess", "{torn");
    Frame();
    EXPECT_EQ(popups, 1);
    EXPECT_FALSE(AppModel::Payments().IsBusy());
    // A report without a purchase is no error. The client then loads all purchases from the store.
    store.held = {{"gold.1", "GPA.10", R"({"t":"y"})"}};
    device->SendMessage(Receiver, "OnPurchaseSuccess", "{}");
    Settle();  // loads the purchases
    Settle();  // sends them to the billing service
    EXPECT_EQ(popups, 1);
    EXPECT_EQ(Credited(), 2);
    EXPECT_FALSE(AppModel::Payments().IsBusy());
}

TEST_F(PaymentsTest, ThePlayerHearsWhatTheStoreRefused) {
    using enum ErrorDialogResult;
    const struct {
        const char *method, *payload;
        ErrorDialogResult buttons;
    } cases[] = {
        {"OnPurchaseFailed", R"({"c":-1005,"m":"canceled"})", {}}, {"OnPurchaseFailed", R"({"c":7})", Relogin | No},
        {"OnPurchaseFailed", R"({"c":3})", Support | Continue},    {"OnPurchaseFailed", "", Support | Continue},
        {"OnPurchaseFailed", "torn", Support | Continue},          {"OnErrorOccurred", "{}", {}},
    };
    for (const auto& each : cases) {
        // Clears the result of the previous case, which would otherwise remain if no dialog
        // appears.
        buttons = {};
        device->SendMessage(Receiver, each.method, each.payload);
        Frame();
        EXPECT_EQ(buttons, each.buttons) << each.method << ' ' << each.payload;
    }
}

TEST_F(PaymentsTest, APurchaseIsNotMadeForAnotherAccount) {
    LoadStore();
    Settle();
    Start()->Execute();
    // The account changes while the started payment still waits for its first work. The payment
    // must notice this before it reaches the store.
    AppModel::Settings().SetGameServer(New<GameServerSettings>("1", "en-US"));
    Settle();
    EXPECT_EQ(store.charged, 0);
}

TEST_F(PaymentsTest, TheBillingServiceDecidesOnEachPurchase) {
    // Answers every request with the same results, whatever was sent. It writes the first order in
    // small letters and leaves out the fifth.
    const WebServer billing([](const WebServer::Request&, const WebServer::Connection& connection) {
        return connection.Send(WebServer::Answer(
            R"({"p":[{"i":"gpa.1","r":1},{"i":"GPA.2","r":4},{"i":"GPA.3","r":13},{"i":"GPA.4","r":3}]})"));
    });
    const auto settings = New<BillingSettings>();
    settings->Google = New<BillingPaymentSettings>();
    settings->Google->ProcessUrl = billing.Url();
    AppModel::Settings().SetBilling(settings);

    // Each purchase needs its own product, because the store removes all purchases of a product
    // when one is consumed.
    for (const char* number : {"1", "2", "3", "4", "5"})
        store.held.push_back({String("item.") + number, String("GPA.") + number, "{}"});
    LoadStore();
    AppModel::Payments().ProcessLost();
    Settle();
    // Only the second purchase, with the result 4, is consumed at once. The first has to wait
    // until the player's state contains it.
    EXPECT_EQ(CountCalls("ConsumeItem"), 1);
    EXPECT_EQ(CountCalls("ConsumeItem item.2"), 1);
    EXPECT_EQ(raised, std::vector<std::string>{"failed"});
    EXPECT_EQ(popups, 1);

    // The new state lists the first and the third purchase, but the third was answered with 13 and
    // stays in the store.
    AppModel::EditUser().UpdateOnFullUserRefresh(FromNames<UserGameData>(
        R"({"Revision":9,
            "UserBillingData":{"ClosedTransactions":[
                {"ClientTransactionId":"GPA.1"},{"ClientTransactionId":"GPA.3"}]}})"));
    Settle();
    EXPECT_EQ(CountCalls("ConsumeItem item.1"), 1);
    // Of five purchases, the second and the first are gone. The third, fourth and fifth remain.
    EXPECT_EQ(store.held.size(), 3u);
}

TEST_F(PaymentsTest, ASubscriptionIsBoughtOnceAndThenChanged) {
    LoadStore();
    Settle();
    const auto subscribe = [&](int plan) {
        // Calls and popups start from zero, so the checks below concern only the latest attempt.
        store.calls.clear();
        popups = 0;
        New<StartSubscriptionCmd>(AppModel::Payments().GetSubscription(plan), OpenShopClickType::BankButton, "x")
            ->Execute();
        Settle();
        return CountCalls("PurchaseSubscription");
    };
    const auto setCurrent = [](const char* json) {
        AppModel::EditUser().RawGameData()->SubscriptionData = FromNames<UserSubscriptionData>(json);
    };
    // Must stop the test on failure, because the next lines read the first call.
    ASSERT_EQ(subscribe(1), 1);
    EXPECT_TRUE(store.calls[0].starts_with("PurchaseSubscription silver.month {\"t\":"));
    EXPECT_TRUE(store.calls[0].ends_with(" "));  // There is no subscription that this one replaces.
    EXPECT_EQ(raised, std::vector<std::string>{"validated"});
    // A subscription stays in the store, unlike a pack of gold, which is consumed to be sold
    // again.
    EXPECT_EQ(CountCalls("ConsumeItem"), 0);

    setCurrent(R"({"CurrentSubscription":{"SubscriptionId":1,"IsActive":1,"TransactionId":"first"}})");
    ASSERT_EQ(subscribe(3), 1);
    // The payload carries the transaction of the current subscription, so the change is tied to
    // the first purchase.
    EXPECT_TRUE(store.calls[0].starts_with(R"(PurchaseSubscription gold.month {"t":"first","u":)")) << store.calls[0];
    // The last argument names the product that the store has to replace.
    EXPECT_TRUE(store.calls[0].ends_with(" silver.month"));

    // The subscription was bought in another store or isn't offered any more. This store would sell a second one.
    for (
        const char* current :
        {R"({"CurrentSubscription":{
                "SubscriptionId":1,"IsActive":1,"TransactionId":"first","PurchasingPlatformId":1}})",
         R"({"CurrentSubscription":{"SubscriptionId":5,"IsActive":1,"TransactionId":"first"}})"}) {
        setCurrent(current);
        EXPECT_EQ(subscribe(3), 0) << current;
        EXPECT_EQ(popups, 1) << current;
    }
}

TEST_F(PaymentsTest, SmallPacksAreHiddenFromThoseWhoBoughtEnoughOfThem) {
    SignInResultDto signIn;
    signIn.SignInParameters = {SignInParameter<ProductsVisibleSettings>(
        // Two purchases in a day are enough.
        "products_visible", R"({"DeviceTypes":[2],"Period":864000000000,"Value":2,"Count":2})")};
    AppModel::Settings().SetFeatures(New<FeatureSettings>(signIn));
    LoadStore();
    Settle();
    const auto count = [](const char* deposits) {
        const auto user = AppModel::EditUser();
        user.RawGameData()->StatsData->Deposits = FromNames<List<Ref<Deposit>>>(deposits);
        // In milliseconds, a day is 86,400,000, so the period begins at 113,600,000. A deposit at
        // 190,000,000 lies within it, one at 100,000,000 before it.
        user.RawGameData()->NormalizationTime = DateTime::FromUnixMilliseconds(200'000'000);
        return AppModel::Payments().GetVisibleProducts(user).Count();
    };
    // Both deposits are recent and not above the value 2, so the limit is reached. The pack for
    // 0.99 is hidden and the one for 5 remains.
    EXPECT_EQ(count(R"([{"Time":190000000,"Amount":1},{"Time":190000000,"Amount":1}])"), 1);
    // Only the first deposit counts: the second is above the value 2, and the third is too old.
    // One is below the limit of two, so both packs stay visible.
    EXPECT_EQ(count(R"([{"Time":190000000,"Amount":1},{"Time":190000000,"Amount":5},{"Time":100000000,"Amount":1}])"),
              2);
}

TEST_F(PaymentsTest, ADevelopersMachineBuysWithoutAStore) {
    // The server loses one answer after the request has arrived, so the client's repetition must
    // not lead to a second credit.
    server.Post("faults", R"([{"Method": "billing.Process", "Count": 1, "DropAnswer": true}])");
    // Replaces the phone by a device without a type. This must happen before the store is loaded.
    AppModel::Settings().SetDevice(New<DeviceData>());
    LoadStore();
    Buy();
    EXPECT_EQ(Credited(), 1);
    EXPECT_EQ(popups, 0) << "The client repeats the request without a message";
    EXPECT_EQ(store.charged, 0);
    // The event comes without a refresh, since there is no purchase in a store that would have to
    // be consumed first.
    EXPECT_EQ(raised, std::vector<std::string>{"validated"});
}

}
}
