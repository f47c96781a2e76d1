// Measures a screen with 2,000 nodes and 300 texts and a list of 1,000 rows.
#include <benchmark/benchmark.h>

#include "base/text/Format.h"
#include "engine/Engine.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/device/Screen.h"
#include "engine/drawing/SoftwareDrawing.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Renderer.h"
#include "engine/input/Input.h"
#include "engine/layout/LayoutGroup.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Text.h"

namespace vantrel {
namespace {

/// Moves a row back and forth with an animation.
void AddSlide(const Link<SceneNode>& row) {
    static const auto clip = [] {
        const auto made = New<AnimationClip>();
        made->IsLooped = true;
        made->Tracks.Add(New<AnimationTrack>());
        made->Tracks[0]->Value = "RectTransform.AnchoredPosition.x";
        // The value goes from 0 to 10 and back to 0. Start and end are equal, so the repetition
        // has no jump.
        made->Tracks[0]->Keys = {{0, 0}, {1, 10}, {2, 0}};
        return Link<AnimationClip>(made);
    }();
    const auto player = row->Add<ClipPlayer>();
    player->Clips.Add(clip);
    player->Play(clip->Name());
}

Link<RectTransform> AddRect(const Link<RectTransform>& parent) {
    return SceneNode::Create("Part", parent->Node())->Add<RectTransform>();
}

Link<RectTransform> AddScreen() {
    const auto canvas = SceneNode::Create("Canvas")->Add<Canvas>();
    return RectTransform::Of(canvas->Node().Get());
}

/// Adds a row with an icon and two texts.
Link<RectTransform> AddRow(const Link<RectTransform>& list, int32_t number) {
    const auto row = AddRect(list);
    const auto group = row->Node()->Add<HorizontalLayoutGroup>();
    group->SetExpandsWidth(false);
    AddRect(row)->Node()->Add<Image>();
    AddRect(row)->Node()->Add<Text>()->SetText(Format("Player {0}", number));
    AddRect(row)->Node()->Add<Text>()->SetText(Format("{0} points", number * 37));
    return row;
}

// Each row gets 13 nodes: itself, its icon, two texts and nine images below the icon. 150 rows
// make 1,950 nodes and 300 texts. The first rows, as many as slides says, are animated.
void FillScreen(const Link<RectTransform>& screen, int64_t slides) {
    for (int32_t i = 0; i < 150; ++i) {
        const auto row = AddRow(screen, i);
        row->Node()->Add<Button>();
        if (i < slides) AddSlide(row->Node());
        for (int part = 0; part < 9; ++part) AddRect(row->Node()->Child(0)->Get<RectTransform>())->Node()->Add<Image>();
    }
}

void FrameOfAScreen(benchmark::State& state) {
    FillScreen(AddScreen(), 50);
    if (state.range(0)) Input::ReportHover({100, 100});
    for (auto _ : state) Engine::Frame();
    Engine::Reset();
}
BENCHMARK(FrameOfAScreen)->ArgName("mouse")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

/// Draws the screen in 1080 x 1920 pixels with a picture behind it.
void DrawAScreen(benchmark::State& state) {
    const auto drawing = New<SoftwareDrawing>();
    Drawing::Use(drawing);
    const auto screen = AddScreen();
    // Must be added before the rows: it is then child 0 of the screen, and the loop below finds
    // row i at child i + 1.
    const auto back = AddRect(screen);
    back->SetSize(0, static_cast<float>(Screen::Width()));
    back->SetSize(1, static_cast<float>(Screen::Height()));
    const auto picture = New<Texture>(512, 1024);
    for (int32_t y = 0; y < picture->Height(); ++y) std::fill_n(picture->Row(y), picture->Width(), Color32(0, 40, 80));
    back->Node()->Add<RawImage>()->SetTexture(picture);
    FillScreen(screen, state.range(0));
    for (int32_t i = 0; i < 150; ++i) {
        const auto row = screen->Node()->Child(i + 1)->Get<RectTransform>();
        // Three columns and 50 lines. The last row, i = 149, is at x = 860 and y = 1,882, still
        // within 1080 x 1920.
        row->SetPosition({200.0f + 330.0f * static_cast<float>(i % 3), 20.0f + 38.0f * static_cast<float>(i / 3), 0});
    }
    for (auto _ : state) Engine::Frame();
    Engine::Reset();
}
BENCHMARK(DrawAScreen)->ArgName("moving")->Arg(0)->Arg(1)->Arg(50)->Unit(benchmark::kMicrosecond);

/// Draws a map with a thousand hills and 500 buildings on the whole screen. The camera looks down at an angle and
/// moves.
void DrawTheWorld(benchmark::State& state) {
    const auto drawing = New<SoftwareDrawing>();
    Drawing::Use(drawing);
    const auto camera = SceneNode::Create("Camera")->Add<Camera>();
    const auto& eye = camera->Node()->Transform();
    eye->SetAngles({50, 0, 0});
    const auto picture = New<Texture>(256, 256);
    for (int32_t y = 0; y < 256; ++y) std::fill_n(picture->Row(y), 256, Color32(60, static_cast<uint8_t>(y), 40));
    // 33 points on a side enclose 32 squares, so the ground has 1,089 points and 2,048 triangles.
    constexpr uint32_t Side = 33;
    MeshData land;
    for (uint32_t i = 0; i < Side * Side; ++i) {
        const float x = static_cast<float>(i % Side), z = static_cast<float>(i / Side);
        // Centres the ground, with x and z from -32 to 32. The height repeats 0, 0.4, 0.8, 0.2 and
        // 0.6, which makes the ground uneven without random numbers.
        land.Vertices.push_back({x * 2 - 32, static_cast<float>(i * 7 % 5) / 5, z * 2 - 32});
        land.Uvs.push_back({x / 32, z / 32});
        // The points of the last column and the last line don't start another square. Without this
        // check, i = 32 would connect to the next line, and i = 1056 would refer to points past
        // the end.
        if (i % Side + 1 == Side || i + Side >= Side * Side) continue;
        // Two triangles per square with the same direction of turn, so both face the same way. For
        // i = 0 they are 0, 33, 34 and 34, 1, 0.
        for (const uint32_t corner : {0u, Side, Side + 1, Side + 1, 1u, 0u}) land.Triangles.push_back(i + corner);
    }
    const auto ground = SceneNode::Create("Land");
    ground->Add<MeshFilter>()->Mesh = New<Mesh>();
    ground->Get<MeshFilter>()->Mesh->SetData(std::move(land));
    ground->Add<MeshRenderer>()->SetSharedMaterial(New<Material>());
    const auto material = ground->Get<MeshRenderer>()->SharedMaterial();
    material->RenderQueue = 2000;
    material->SetMainTexture(picture);
    for (int32_t i = 0; i < 500; ++i) {
        const auto building = SceneNode::Create("Building");
        // 25 columns and 20 lines, 2 apart: x goes from -25 to 23 and z from -20 to 18.
        building->Transform()->SetPosition(
            {static_cast<float>(i % 25) * 2 - 25, 1, static_cast<float>(i / 25) * 2 - 20});
        building->Add<SpriteRenderer>()->Sprite = Sprite::Of(picture);
        building->Get<SpriteRenderer>()->Sprite->PixelsPerUnit = 256;
    }
    float way = 0;
    for (auto _ : state) {
        way += 0.01f;
        // Keeps only the fraction, so the camera moves from 0 to 1 in about 100 frames and then
        // starts again, however long the benchmark runs.
        if (state.range(0)) eye->SetPosition({way - std::floor(way), 20, -20});
        Engine::Frame();
    }
    Engine::Reset();
}
BENCHMARK(DrawTheWorld)->ArgName("moving")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void RebuildAList(benchmark::State& state) {
    const auto list = AddRect(AddScreen());
    const auto group = list->Node()->Add<VerticalLayoutGroup>();
    group->SetExpandsHeight(false);
    for (int32_t i = 0; i < 1000; ++i) AddRow(list, i);
    // Runs a frame with the new list first, so that the first measured round is a change of width
    // like the others.
    Engine::Frame();
    float width = 400;
    for (auto _ : state) {
        // Alternates between 600 and 400. The width differs from the last one in every round, so
        // the layout can't keep its result.
        list->SetSize(0, width = 1000 - width);
        Engine::Frame();
    }
    Engine::Reset();
}
BENCHMARK(RebuildAList)->Unit(benchmark::kMillisecond);

void ShowNewTexts(benchmark::State& state) {
    const auto screen = AddScreen();
    std::vector<Link<Text>> texts;
    for (int i = 0; i < 300; ++i) texts.push_back(AddRect(screen)->Node()->Add<Text>());
    int32_t number = 0;
    for (auto _ : state) {
        // The number continues over all rounds, so each text is new: 1 to 300 in the first round,
        // 301 to 600 in the second.
        for (const auto& text : texts) text->SetText(Format("{0} soldiers", ++number));
        Engine::Frame();
    }
    Engine::Reset();
}
BENCHMARK(ShowNewTexts)->Unit(benchmark::kMicrosecond);

}
}
