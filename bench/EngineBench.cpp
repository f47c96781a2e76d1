// Measures frames of a scene with 2,000 nodes and the time to copy the row of a list.
#include <benchmark/benchmark.h>

#include "base/Register.h"
#include "engine/Engine.h"
#include "engine/nodes/SceneNode.h"

namespace vantrel {
namespace {

// Builds a row of ten nodes, whose components link to nodes of the same row, and times three uses
// of it: frames with 200 rows, 1,000 copies into a list, and a screen with 100 copies that is
// turned off and on. Copying has to deal with these links as well as with the nodes. Each
// benchmark creates its own nodes and ends with Engine::Reset(), so that the next one starts
// without them.
class Mover : public Component {
    VANTREL_OBJECT(Mover)
    Link<SceneNode> Target;
    void EachFrame() override { Node()->Transform()->SetLocalPosition({angle += 0.1f, 0, 0}); }
    float angle = 0;
};
VANTREL_TYPE(Mover, Component, FIELD(Target))

class Still : public Component {
    VANTREL_OBJECT(Still)
    Link<SceneNode> Target;
    String Text = "text";
};
VANTREL_TYPE(Still, Component, FIELD(Target), FIELD(Text))

/// Creates a node with 9 children and 15 components in total.
Link<SceneNode> MakeRow() {
    const auto row = SceneNode::Create("Row");
    for (int i = 0; i < 9; ++i) {
        const auto part = SceneNode::Create("Part", row);
        part->Add<Still>()->Target = row;
        if (i < 5) part->Add<Still>();
    }
    row->Add<Mover>()->Target = row->Child(3);
    return row;
}

void FrameOf2000Nodes(benchmark::State& state) {
    const auto row = MakeRow();
    // Starts at 1 because the first row counts too: 200 rows of 10 nodes are 2,000.
    for (int i = 1; i < 200; ++i) row->Clone();
    for (auto _ : state) {
        Engine::Frame();
        benchmark::DoNotOptimize(row->Child(8)->Transform()->Position());
    }
    Engine::Reset();
}
BENCHMARK(FrameOf2000Nodes)->Unit(benchmark::kMicrosecond);

void CloneRow(benchmark::State& state) {
    const auto row = MakeRow();
    auto list = SceneNode::Create("List");
    for (auto _ : state) {
        for (int i = 0; i < 1000; ++i) row->Clone(list);
        // The removal belongs to the measured time, the frame after it doesn't.
        list->DestroyNow();
        state.PauseTiming();
        Engine::Frame();
        state.ResumeTiming();
        list = SceneNode::Create("List");
    }
    Engine::Reset();
}
BENCHMARK(CloneRow)->Unit(benchmark::kMillisecond);

void SwitchAScreen(benchmark::State& state) {
    const auto screen = SceneNode::Create("Screen");
    const auto row = MakeRow();
    for (int i = 0; i < 100; ++i) row->Clone(screen);
    for (auto _ : state) {
        screen->SetActive(false);
        screen->SetActive(true);
        Engine::Frame();
    }
    Engine::Reset();
}
BENCHMARK(SwitchAScreen)->Unit(benchmark::kMicrosecond);

}
}
