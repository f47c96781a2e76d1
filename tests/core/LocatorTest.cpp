/*
 * Tests how the locator picks, creates and hands out services. The macros below define
 * initializers for an owner at the application or core level. A test lets `Locator::Initialize`
 * use them or passes an array of its own together with an application id, and then asks for
 * services by interface. The locator is shared static state, so the fixture resets it after each
 * test.
 */
#include "base/Exception.h"
#include "core/Locator.h"

namespace vantrel {
namespace {

// `AppGreeter` appends its steps here, so one comparison checks both the steps and their order. It
// outlives a test, so a test that reads it has to clear it first.
std::string happened;

class IGreeter : public Interface {
public:
    virtual std::string Greet() const = 0;
};
class CoreGreeter : public Implements<Object, IGreeter> {
public:
    std::string Greet() const override { return "core"; }
};
/// The interface isn't the first base class, so its address differs from that of the object.
class AppGreeter : public Implements<Object, ISubscribable, IGreeter> {
public:
    AppGreeter() { happened += "made "; }
    void Subscribe() override { happened += "subscribed "; }
    std::string Greet() const override { return "app"; }
};
class Counter : public Object {};

// The numbers are the application ids for which this initializer counts. With id 3,
// `AnotherApplicationKeepsTheCore` gets the core greeter although this initializer is in its
// array.
VANTREL_LOCATOR(AppModel, App, 25, 36) { locator.Register<IGreeter, AppGreeter>(); }
VANTREL_LOCATOR(AppModel, Core) { locator.Register<IGreeter, CoreGreeter>().Register<Counter>(); }
VANTREL_LOCATOR(MessageDialogs, Core) { locator.Register<Object, Counter>(LocatorReceivePolicy::AlwaysNewInstance); }

class LocatorTest : public testing::Test {
protected:
    ~LocatorTest() override { Locator::Reset(); }
};

TEST_F(LocatorTest, TheApplicationGoesBeforeTheCore) {
    happened.clear();
    Locator::Initialize();
    // The start itself creates the greeter and subscribes it, before anyone asks for the service.
    EXPECT_EQ(happened, "made subscribed ");
    const auto greeter = Service<IGreeter>();
    EXPECT_EQ(greeter->Greet(), "app");
    EXPECT_EQ(Service<IGreeter>(), greeter);
    // `AlwaysNewInstance` gives another object for each request, while the greeter above stays the
    // same one.
    EXPECT_NE(Locator::Get<Object>(LocatorOwner::MessageDialogs), Locator::Get<Object>(LocatorOwner::MessageDialogs));

    try {
        Locator::Get<IGreeter>(LocatorOwner::AppViewModel);
        FAIL();
    } catch (const ArgumentException& e) {
        EXPECT_EQ(e.Message(), "Wrong AppViewModel owner for type IGreeter, owner should be AppModel");
    }
    // A service is found by the interface of its registration, not by the class that implements
    // it.
    EXPECT_THROW(Service<AppGreeter>(), ArgumentException);
}

TEST_F(LocatorTest, AnotherApplicationKeepsTheCore) {
    const LocatorInitializer* const chosen[] = {&initializerAppModelApp, &initializerAppModelCore};
    Locator::Initialize(chosen, 3);
    EXPECT_EQ(Service<IGreeter>()->Greet(), "core");
}

TEST_F(LocatorTest, MistakesEndTheStart) {
    const LocatorInitializer* const twice[] = {&initializerAppModelCore, &initializerAppModelCore};
    EXPECT_THROW(Locator::Initialize(twice, 25), ArgumentException);

    const LocatorInitializer sameService = {LocatorOwner::AppModel, LocatorInitializerLevel::Core, {}, [](Locator& l) {
                                                l.Register<IGreeter, CoreGreeter>().Register<IGreeter, AppGreeter>();
                                            }};
    const LocatorInitializer* const first[] = {&sameService};
    EXPECT_THROW(Locator::Initialize(first, 25), ArgumentException);

    // A listener is subscribed once at the start, which doesn't go together with a new instance
    // for each request.
    const LocatorInitializer newListener = {
        LocatorOwner::AppModel, LocatorInitializerLevel::Core, {}, [](Locator& l) {
            l.Register<IGreeter, AppGreeter>(LocatorReceivePolicy::AlwaysNewInstance);
        }};
    const LocatorInitializer* const second[] = {&newListener};
    Locator::Reset();
    EXPECT_THROW(Locator::Initialize(second, 25), InvalidOperationException);
}

}
}
