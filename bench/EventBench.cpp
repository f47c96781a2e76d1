// Measures how long it takes to raise an event with 10 subscribers. Compares this to calling 10 `std::function` objects
// in a vector.
#include <benchmark/benchmark.h>

#include "core/EventNoExcept.h"

namespace vantrel {
namespace {

// Delivers the number 1 to ten counters in three ways: through plain function objects, through an
// event with lambdas, and through an event with pairs of object and method. Subscribing happens
// before the loops, so only the calls are measured. The counters are declared before the functions
// or the event that refer to them and so outlive them.
constexpr int Subscribers = 10;

class Counter : public Object {
public:
    // Without noinline, the compiler could merge the addition into some of the callers, and the
    // three ways would no longer do the same work.
    [[gnu::noinline]] void Add(int number) { sum += number; }
    int64_t sum = 0;
};

void CallFunctions(benchmark::State& state) {
    Counter counters[Subscribers];
    std::vector<std::function<void(int)>> functions;
    for (auto& counter : counters) functions.push_back([&counter](int number) { counter.Add(number); });
    for (auto _ : state) {
        for (const auto& function : functions) function(1);
        benchmark::ClobberMemory();
    }
}
BENCHMARK(CallFunctions);

void RaiseToLambdas(benchmark::State& state) {
    Counter counters[Subscribers];
    const EventNoExcept<int> event("event");
    for (auto& counter : counters) event.Subscribe([&counter](int number) { counter.Add(number); });
    for (auto _ : state) {
        event.Dispatch(1);
        benchmark::ClobberMemory();
    }
}
BENCHMARK(RaiseToLambdas);

void RaiseToMethods(benchmark::State& state) {
    std::vector<Ref<Counter>> counters;
    const EventNoExcept<int> event("event");
    for (int i = 0; i < Subscribers; ++i) {
        counters.push_back(New<Counter>());
        event.Subscribe({counters.back(), &Counter::Add});
    }
    for (auto _ : state) {
        event.Dispatch(1);
        benchmark::ClobberMemory();
    }
}
BENCHMARK(RaiseToMethods);

}
}
