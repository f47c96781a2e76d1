/*
 * Draws widgets, sprites, boxes and texts in software and checks single pixels, compares the
 * screen with stored pictures, or compares it with a complete redraw. The fixture puts one drawing
 * into use, and its helpers build the nodes that this drawing shows. A change reaches the screen
 * with the next Frame(), so that call stands between a change and its check. Some tests also read
 * Painted(), which tells which parts the last frame painted.
 */
#include <random>

#include "engine/Layers.h"
#include "engine/ScreenFixture.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/SoftwareDrawing.h"
#include "engine/graphics/CanvasGroup.h"
#include "engine/graphics/RectMask.h"
#include "engine/graphics/Renderer.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Shadow.h"
#include "engine/widgets/Text.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace vantrel {
namespace {

constexpr Color32 Black{0, 0, 0}, White{255, 255, 255}, Red{255, 0, 0}, Blue{0, 0, 255};

Link<Texture> WhitePixel() {
    const auto texture = New<Texture>(1, 1);
    *texture->Row(0) = White;
    return texture;
}

class SoftwareDrawingTest : public ScreenFixture {
protected:
    // Members are initialised before the body of a constructor runs, so `drawing` exists here
    // although it is declared at the end of the class.
    SoftwareDrawingTest() { Drawing::Use(drawing); }

    // Row 0 is the lowest one: the floor in the perspective test fills the rows with small y.
    Color32 At(int32_t x, int32_t y) const { return drawing->Screen().At(x, y); }
    /// Returns true if the screen looks like after a complete redraw.
    bool IsLikeRedrawn() const {
        // The second drawing has no earlier frame to keep anything from, so it paints everything.
        // It shows the nodes as they are now. Call Frame() before, or changes that are not painted
        // yet count as a difference.
        const auto anew = New<SoftwareDrawing>();
        anew->DrawFrame();
        return drawing->Screen().Pixels() == anew->Screen().Pixels();
    }
    Link<Camera> AddCamera(Vector3 position, float depth, const Rect& viewport) {
        const auto node = SceneNode::Create("Camera");
        node->Transform()->SetPosition(position);
        const auto camera = node->Add<Camera>();
        camera->IsOrthographic = true;
        // This is half of the height that the camera sees. 100 units on 300 rows make 3 pixels per
        // unit.
        camera->OrthographicSize = 50;
        camera->Depth = depth;
        camera->Viewport = viewport;
        return camera;
    }
    // Each square gets a canvas of its own as its parent. Tests turn, move or destroy the whole
    // thing through Node()->Parent().
    Link<Graphic> AddToWorld(const Rect& place, Color color) {
        const auto node = SceneNode::Create("World");
        node->Add<Canvas>()->SetMode(CanvasMode::World);
        const auto graphic = AddWidget<Graphic>("Square", place, RectTransform::Of(node.Get()));
        graphic->SetColor(color);
        return graphic;
    }

    /// Adds a sprite with a width and height of 1. `place` is its centre.
    Link<SpriteRenderer> AddSprite(Vector3 place, Color color) {
        const auto node = SceneNode::Create("Sprite");
        node->Transform()->SetPosition(place);
        const auto sprite = node->Add<SpriteRenderer>();
        sprite->Sprite = Sprite::Of(WhitePixel());
        sprite->Sprite->PixelsPerUnit = 1;
        sprite->Color = color;
        return sprite;
    }
    /// Adds a box of size 1. Each side shows the whole texture, if the material has one.
    Link<MeshRenderer> AddBox(Vector3 place, Color color) {
        MeshData data;
        // Later sides are drawn over earlier ones. So begin with those that the camera can't see: the lower side, the
        // one at the back and the left one.
        for (const Vector3 angles : {Vector3{270, 0, 0}, {0, 180, 0}, {0, 90, 0}, {0, 270, 0}, {0, 0, 0}, {90, 0, 0}}) {
            // The sides don't share corners, because a corner of the box has another texture
            // position on each side that meets there.
            const auto first = static_cast<uint32_t>(data.Vertices.size());
            const auto side = Quaternion::Euler(angles);
            // Each side begins as the front one, at z = -0.5, and is then turned around the centre
            // of the box. The angles {0, 0, 0} leave it at the front, towards a camera with a
            // smaller z.
            for (const Vector2 corner : {Vector2{0, 0}, {0, 1}, {1, 1}, {1, 0}}) {
                data.Vertices.push_back(side * Vector3{corner.x - 0.5f, corner.y - 0.5f, -0.5f});
                data.Uvs.push_back(corner);
            }
            // Two triangles share the diagonal from corner 0 to corner 2. For the second side
            // `first` is 4, which gives 4, 5, 6 and 6, 7, 4.
            for (const uint32_t corner : {0, 1, 2, 2, 3, 0}) data.Triangles.push_back(first + corner);
        }
        const auto node = SceneNode::Create("Box");
        node->Transform()->SetPosition(place);
        node->Add<MeshFilter>()->Mesh = New<Mesh>();
        node->Get<MeshFilter>()->Mesh->SetData(std::move(data));
        const auto box = node->Add<MeshRenderer>();
        box->SetSharedMaterial(New<Material>());
        box->SharedMaterial()->SetMainColor(color);
        return box;
    }

    const Ref<SoftwareDrawing> drawing = New<SoftwareDrawing>();
};

TEST_F(SoftwareDrawingTest, BlendsAndCutsToTheMask) {
    AddWidget("Back", {10, 10, 100, 100})->SetColor(Color::White());
    const auto window = AddWidget("Window", {20, 20, 30, 30});
    // The window itself stays invisible and just cuts its children. That is why (20, 29), which
    // lies inside it, still shows the white behind it.
    window->SetColor({});
    window->Node()->Add<RectMask>();
    const auto inner = AddWidget("Inner", {0, 0, 200, 40}, RectTransform::Of(window->Node().Get()));
    // This position counts from the corner of the screen, not of the window. So the red widget
    // covers x 0 to 200 and y 30 to 70, and the mask leaves x 20 to 50 and y 30 to 50.
    inner->Rectangle().SetPosition({0, 30, 0});
    inner->SetColor({1, 0, 0, 1});
    const auto group = inner->Node()->Add<CanvasGroup>();
    Frame();
    EXPECT_EQ(At(9, 50), Black);
    EXPECT_EQ(At(10, 10), White);
    // 100 pixels from 10 on end before 110, so 109 is the last one inside.
    EXPECT_EQ(At(109, 109), White);
    EXPECT_EQ(At(110, 50), Black);
    EXPECT_EQ(At(20, 30), Red);
    EXPECT_EQ(At(49, 49), Red);
    EXPECT_EQ(At(20, 29), White);
    EXPECT_EQ(At(19, 40), White);
    EXPECT_EQ(At(50, 40), White);
    group->Alpha = 0.5f;
    Frame();
    // Half red over white keeps red at 255 and leaves half of the green: 255 * 0.5 = 127.5.
    EXPECT_NEAR(At(30, 40).g, 127, 2);
    EXPECT_EQ(At(30, 40).r, 255);
    // A PixelRect holds two corners, not a corner and a size. The second corner lies just outside.
    EXPECT_THAT(drawing->Painted(), ElementsAre(PixelRect{20, 30, 50, 50})) << "Only the changed part must be painted";
    Frame();
    EXPECT_THAT(drawing->Painted(), IsEmpty());
}

TEST_F(SoftwareDrawingTest, ShowsTheWorldThroughCamerasByDepth) {
    AddToWorld({-10, -10, 20, 20}, {1, 0, 0, 1});
    const auto hidden = AddToWorld({-10, -10, 20, 20}, {0, 0, 1, 1});
    hidden->Node()->SetLayer(Layers::Number("Hidden"));
    // The camera fills the left half of the screen. It shows 100 units from top to bottom.
    const auto left = AddCamera({0, 0, -10}, 1, {0, 0, 0.5f, 1});
    left->LayerMask = Layers::Mask(Layers::Default);
    Frame();
    // The left half is 200 pixels wide, so its centre is at x = 100. The square reaches 10 units
    // of 3 pixels from there: 29 pixels are still inside, 31 are outside.
    EXPECT_EQ(At(100, 150), Red);
    EXPECT_EQ(At(100 + 29, 150 + 29), Red);
    EXPECT_EQ(At(100 + 31, 150), Black);
    EXPECT_EQ(At(300, 150), Black);

    // The camera goes 30 units to the left, so the square moves 90 pixels to the right and would
    // cover x 160 to 220. The part from 200 on must be cut off.
    left->Node()->Transform()->SetPosition({-30, 0, -10});
    Frame();
    EXPECT_EQ(At(199, 150), Red);
    EXPECT_EQ(At(200, 150), Black) << "A camera must only draw in its part of the screen";

    // The greater depth puts this camera above the first one. Its layer mask is not narrowed, so
    // it also shows the blue square, which covers the red one.
    const auto top = AddCamera({0, 0, -10}, 2, {0, 0, 1, 1});
    top->Background = {1, 1, 1, 1};
    Frame();
    EXPECT_EQ(At(199, 150), Blue);
    EXPECT_EQ(At(10, 10), White);
}

TEST_F(SoftwareDrawingTest, SeesInPerspective) {
    AddToWorld({-1, -1, 2, 2}, {1, 0, 0, 1});
    const auto camera = AddCamera({0, 0, -2}, 1, {0, 0, 1, 1});
    camera->IsOrthographic = false;
    camera->FieldOfView = 90;  // At distance 2, the camera sees 4 units from top to bottom. A unit has 75 pixels.
    Frame();
    EXPECT_EQ(At(200 + 74, 150), Red);
    EXPECT_EQ(At(200 + 76, 150), Black);

    // The floor continues behind the camera, so it fills the screen below the horizon.
    const auto floor = AddToWorld({-500, -500, 1000, 1000}, {1, 1, 1, 1});
    floor->Node()->Parent()->Transform()->SetAngles({90, 0, 0});
    floor->Node()->Parent()->Transform()->SetPosition({0, -2, 0});
    Frame();
    // The horizon is in the middle, at row 150. Row 70 is just below the red square, which ends 75
    // pixels under the middle, so the floor must show there in each column.
    for (const int x : {0, 200, 399}) {
        EXPECT_EQ(At(x, 0), White) << x;
        EXPECT_EQ(At(x, 70), White) << x;
        EXPECT_EQ(At(x, 290), Black) << x;
    }
}

TEST_F(SoftwareDrawingTest, RendersIntoATextureOnDemand) {
    AddToWorld({0, 0, 50, 50}, {1, 0, 0, 1});
    const auto camera = AddCamera({0, 0, -10}, 0, {0, 0, 1, 1});
    // The camera is switched off, so the picture is made by the call of Render() below.
    camera->SetEnabled(false);
    camera->Target = New<Texture>(100, 100);
    const auto picture = camera->Target;
    camera->Render();  // All objects were created in this frame.
    // The texture has 100 pixels for 100 units and the camera looks at its centre. So the square
    // from 0 to 50 fills the upper right quarter.
    EXPECT_EQ(picture->At(75, 75), Red);
    EXPECT_EQ(picture->At(25, 75), Color32());

    const auto image = AddWidget<RawImage>("Photo", {0, 0, 100, 100});
    image->SetTexture(picture);
    Frame();
    EXPECT_EQ(At(75, 75), Red);
    EXPECT_EQ(At(25, 75), Black);
}

TEST_F(SoftwareDrawingTest, ScalesAndTurnsPicturesAndTexts) {
    const auto ball = New<Texture>(512, 512);
    for (int32_t y = 0; y < 512; ++y)
        for (int32_t x = 0; x < 512; ++x) {
            // 255.5 is the middle of the pixels 0 to 511. The ball is opaque up to a distance of
            // 249 and gone at 250, which gives a soft edge one pixel wide. Red grows to the right
            // and green upwards, so a wrong turn or a mirrored picture is visible.
            const float edge = std::hypot(static_cast<float>(x) - 255.5f, static_cast<float>(y) - 255.5f);
            ball->Row(y)[x] = Color{static_cast<float>(x) / 512, static_cast<float>(y) / 512,
                                    (x / 32 + y / 32) % 2 ? 1.0f : 0.0f, std::clamp(250 - edge, 0.0f, 1.0f)};
        }
    const auto addBall = [&](const Rect& place) {
        const auto image = AddWidget<RawImage>("Ball", place);
        image->SetTexture(ball);
        return image;
    };
    const auto addText = [&](const String& text, const Rect& place) {
        const auto widget = AddWidget<Text>("Text", place);
        widget->SetText(text);
        return widget;
    };
    AddWidget("Back", {0, 0, 400, 300})->SetColor({0.2f, 0.25f, 0.3f, 1});
    // The 512 pixels shrink to a quarter, to an eighth and by 25.6, which is no whole number. The
    // fourth ball is also turned.
    addBall({5, 160, 128, 128});
    addBall({138, 160, 64, 64});
    addBall({207, 160, 20, 20});
    addBall({80, 20, 100, 100})->Rectangle().SetLocalAngles({0, 0, 30});
    addText("Überfall in 12:30", {200, 20, 180, 60})->Node()->Add<Shadow>();
    addText("Tilted text", {220, 70, 180, 60})->Rectangle().SetLocalAngles({0, 0, 20});
    Frame();
    ExpectLooksLike(drawing->Screen(), "ScaledAndTurned");
}

TEST_F(SoftwareDrawingTest, SortsWhatStandsInTheWorld) {
    const auto camera = AddCamera({0, 0, -10}, 0, {0, 0, 1, 1});
    camera->OrthographicSize = 1.5f;  // A unit has 100 pixels.
    const Color red{1, 0, 0, 1}, blue{0, 0, 1, 1}, white{1, 1, 1, 1};
    // Draws a frame before it reads the pixel, so each check below sees the changes made just
    // before it.
    const auto centre = [&] {
        Frame();
        return At(200, 150);
    };
    const auto box = AddBox({0, 0, 0}, red);
    EXPECT_EQ(centre(), Red);
    // Half a unit is 50 pixels, so the box covers x 150 to 250 and y 100 to 200.
    EXPECT_EQ(At(151, 101), Red);
    EXPECT_EQ(At(149, 99), Black);
    const auto sprite = AddSprite({0, 0, -2}, blue);
    sprite->SortingOrder = 5;
    EXPECT_EQ(centre(), Blue);
    const auto behind = AddSprite({0, 0, -1}, white);
    EXPECT_EQ(centre(), Blue);
    behind->SortingOrder = 6;
    EXPECT_EQ(centre(), White) << "The sorting order counts before the distance";
    // With equal orders the distance decides. The blue sprite at z = -2 is nearer to the camera at
    // -10 than the white one at -1.
    behind->SortingOrder = 5;
    EXPECT_EQ(centre(), Blue);

    const auto glass = AddBox({0, 0, -4}, {1, 1, 1, 0});
    glass->SharedMaterial()->SetMainColor(white.WithAlpha(0.5f));
    glass->SortingOrder = 5;
    // White that is half transparent lifts red from 0, while blue stays at 255 because both
    // colours have it in full.
    EXPECT_GT(centre().r, 100);
    EXPECT_EQ(At(200, 150).b, 255);
    sprite->SetSharedMaterial(New<Material>());
    // The glass is nearer and has the same sorting order. The higher queue number still brings the
    // sprite above it.
    sprite->SharedMaterial()->RenderQueue = 3001;
    EXPECT_EQ(centre(), Blue) << "The render queue counts before the distance";

    const auto canvas = AddToWorld({-1, -1, 2, 2}, red);
    canvas->Rectangle().SetPosition({-1, -1, 5});
    EXPECT_EQ(centre(), Blue);
    // With the same order as the sprites the canvas comes out on top, although it lies farther
    // away, at z = 5.
    canvas->Canvas()->SortingOrder = 5;
    EXPECT_EQ(centre(), Red);
    canvas->Node()->Parent()->DestroyNow();

    // The first frame paints the place where the canvas was. The second one finds nothing to do.
    Frame();
    Frame();
    EXPECT_THAT(drawing->Painted(), IsEmpty());
    sprite->Node()->Transform()->SetPosition({1, 0, -2});
    Frame();
    // The sprite covered x 150 to 250 and now covers 250 to 350. The old and the new place come
    // out as one rectangle.
    EXPECT_THAT(drawing->Painted(), ElementsAre(PixelRect{150, 100, 350, 200}));
    for (const auto& each : {sprite->Node(), behind->Node(), glass->Node()}) each->SetLayer(Layers::Number("Hidden"));
    camera->LayerMask = Layers::Mask(Layers::Default);
    EXPECT_EQ(centre(), Red);
    box->Node()->SetActive(false);
    EXPECT_EQ(centre(), Black);
}

TEST_F(SoftwareDrawingTest, ShowsMeshesAndSpritesBelowAScreen) {
    const auto board = New<Texture>(64, 64);
    for (int32_t y = 0; y < 64; ++y)
        for (int32_t x = 0; x < 64; ++x)
            board->Row(y)[x] = (x / 8 + y / 8) % 2 ? Color32(230, 220, 180) : Color32(90, 120, 60);
    const auto tree = New<Texture>(64, 64);
    // The lowest 12 rows are a trunk 7 pixels wide, x 33 to 39. The crown above gets narrower: its
    // half width is 26 at row 12 and 1 at row 62. The middle is at 36 instead of 32, so a flipped
    // tree looks different.
    for (int32_t y = 0; y < 64; ++y)
        for (int32_t x = 0; x < 64; ++x)
            tree->Row(y)[x] = y < 12 ? Color32(120, 70, 30, std::abs(x - 36) < 4 ? 255 : 0)
                                     : Color32(20, 140, 40, std::abs(x - 36) < (64 - y) / 2 ? 255 : 0);
    const auto camera = AddCamera({0, 2.5f, -5}, 0, {0, 0, 1, 1});
    camera->IsOrthographic = false;
    camera->Background = {0.5f, 0.7f, 0.9f, 1};
    camera->Node()->Transform()->SetAngles({20, 0, 0});

    // The ground begins behind the camera, and two boxes overlap.
    const auto ground = AddBox({0, -0.5f, 0}, {1, 1, 1, 1});
    ground->Node()->Transform()->SetLocalScale({16, 1, 16});
    ground->SharedMaterial()->SetMainTexture(board);
    // The sorting order counts before the distance, so the ground stays below the things that
    // stand on it, however near its front part is.
    ground->SortingOrder = -1;
    const auto box = AddBox({-1, 0.6f, 0}, {1, 0.6f, 0.5f, 1});
    box->Node()->Transform()->SetAngles({0, 35, 0});
    box->SharedMaterial()->SetMainTexture(board);
    AddBox({-0.6f, 0.3f, 0.1f}, {0.3f, 0.3f, 0.8f, 1})->Node()->Transform()->SetLocalScale({1.5f, 0.5f, 1.5f});
    AddBox({1.2f, 0.5f, -0.5f}, {0.4f, 0.9f, 1, 0.5f});
    for (const Vector3 place : {Vector3{1, 0, 1.5f}, {-1.5f, 0, 1.5f}, {2.2f, 0, -0.5f}}) {
        const auto sprite = AddSprite(place, {1, 1, 1, 1});
        sprite->Sprite = Sprite::Of(tree);
        sprite->Sprite->PixelsPerUnit = 32;
        // The pivot is in the middle of the lower edge, so `place` is where the trunk meets the
        // ground. With 32 pixels per unit a tree is 2 units high.
        sprite->Sprite->Pivot = {0.5f, 0};
        sprite->FlipX = place.x > 2;
    }
    AddWidget("Bar", {0, 250, 400, 50})->SetColor({0, 0, 0, 0.6f});
    AddWidget<Text>("Title", {20, 255, 300, 40})->SetText("Sector 12:30");
    const auto shade = AddWidget("Shade", {320, 260, 60, 30});
    shade->SetMaterial(New<Material>());
    shade->Material()->SetMainTexture(board);
    shade->Material()->SetMainColor({1, 0.5f, 0.5f, 1});
    Frame();
    ExpectLooksLike(drawing->Screen(), "World");

    // Only changed parts of the screen are redrawn. The result must equal a complete redraw.
    for (int step = 0; step < 5; ++step) {
        // Step 0 leaves the box where it is. Then it moves by 0.4 each time, up to -1 + 1.6 = 0.6,
        // past the other boxes and the trees.
        box->Node()->Transform()->SetPosition({-1 + 0.4f * static_cast<float>(step), 0.6f, 0});
        Frame();
        ASSERT_TRUE(IsLikeRedrawn()) << "step " << step;
    }
}

// Only changed parts of the screen are redrawn. The result must equal a complete redraw.
TEST_F(SoftwareDrawingTest, LooksTheSameAsPaintedAnew) {
    // The fixed seed repeats the same steps in each run, so the step number in a failure leads
    // back to the same scene.
    std::mt19937 random(7);
    const auto upTo = [&](int32_t end) { return static_cast<int32_t>(random() % static_cast<uint32_t>(end)); };
    std::vector<Link<Graphic>> all;
    for (int32_t step = 0; step < 150; ++step) {
        const auto index = all.empty() ? 0 : static_cast<size_t>(upTo(static_cast<int32_t>(all.size())));
        const Color color{static_cast<float>(upTo(2)), static_cast<float>(upTo(2)), 1, static_cast<float>(upTo(5)) / 4};
        // Adds widgets until there are ten, so the other cases have something to pick and `index`
        // is in range. After that two of six choices add and one removes, so the list tends to
        // grow.
        switch (all.size() < 10 ? 0 : upTo(6)) {
        case 0:
            // The width of 60.5 makes the right edge end in the middle of a pixel.
            all.push_back(AddWidget("Part", {upTo(380) * 1.0f, upTo(280) * 1.0f, 60.5f, 40}));
            all.back()->SetColor(color);
            break;
        case 1:
            all.push_back(AddWidget<Text>("Text", {upTo(300) * 1.0f, upTo(250) * 1.0f, 90, 30}));
            all.back().As<Text>()->SetText("Étoile");
            break;
        case 2:
            all[index]->Node()->DestroyNow();
            // The link must go together with its node, or a later step could pick a destroyed
            // widget.
            all.erase(all.begin() + static_cast<ptrdiff_t>(index));
            break;
        case 3: all[index]->SetColor(color); break;
        case 4: all[index]->Rectangle().SetLocalAngles({0, 0, upTo(360) * 1.0f}); break;
        case 5: all[index]->Node()->SetSiblingIndex(upTo(10)); break;
        }
        Frame();
        ASSERT_TRUE(IsLikeRedrawn()) << "step " << step;
    }
}

TEST_F(SoftwareDrawingTest, KeepsWhatLiesBelowTheRain) {
    const auto land = New<Texture>(40, 30);
    for (int32_t y = 0; y < 30; ++y)
        for (int32_t x = 0; x < 40; ++x)
            land->Row(y)[x] = Color32(static_cast<uint8_t>(x * 6), static_cast<uint8_t>(y * 8), 90);
    // Each picture fills the whole screen, so the upper one hides the lower one completely.
    for (int i = 0; i < 2; ++i) AddWidget<RawImage>("Land", {0, 0, 400, 300})->SetTexture(land);
    const auto house = AddWidget("House", {50, 60, 40, 30}), tree = AddWidget("Tree", {300, 200, 20, 60});
    const auto rain = AddWidget("Rain", {0, 0, 400, 300});
    const auto title = AddWidget("Title", {10, 250, 300, 40});
    title->SetColor({1, 0, 0, 0.5f});
    Link<Graphic> car;
    // The changes have different periods, so they meet in ever new combinations. A car comes at
    // steps 3, 9, 15 and so on, and goes two steps later. The rain changes in each of the first 30
    // steps and then rests, so both a busy and a quiet cover are tried.
    for (int step = 0; step < 40; ++step) {
        const auto part = static_cast<float>(step % 7) / 7;
        if (step % 6 == 3) {
            car = AddWidget("Car", {step * 9.0f, 40, 20, 10});
            // A new widget lies on top. Index 3 brings the car below the rain, which was the fifth
            // widget to be added.
            car->Node()->SetSiblingIndex(3);
        }
        if (step % 6 == 5) car->Node()->DestroyNow();
        if (step < 30) rain->SetColor({0.5f, 0.5f, part, 0.3f});
        if (step % 5 == 4) house->SetColor({part, 1, 0, 1});
        if (step % 9 == 8) title->SetColor({1, part, 0, 0.5f});
        if (step == 13) tree->Node()->DestroyNow();
        // Row() gives a plain pointer, so the texture can't notice the write. Changed() reports
        // it.
        if (step == 20) land->Row(3)[5] = Black, land->Changed();
        if (step == 25) AddWidget("Cloud", {100, 100, 200, 100})->SetColor({1, 1, 1, 0.4f});
        Frame();
        ASSERT_TRUE(IsLikeRedrawn()) << "step " << step;
    }
}

TEST_F(SoftwareDrawingTest, FadesFromTheOldPictureToTheNextOnes) {
    const auto below = AddWidget("Below", {0, 0, 400, 300}), popup = AddWidget("Popup", {100, 100, 200, 100});
    below->SetColor({0, 0, 1, 1});
    popup->SetColor({1, 0, 0, 1});
    Frame();
    ASSERT_EQ(At(200, 150), Red);
    // The fade starts from what is on the screen. So the popup must have been painted before this
    // call, and it is removed after it.
    drawing->Fade(0.09f);
    popup->Node()->DestroyNow();
    int32_t frames = 0;
    for (int32_t red = 255; drawing->IsFading(); ++frames) {
        // Red must fall in each frame, not just at the end. The corner is blue in the old and in
        // the new picture, so no mix of them may change it.
        Frame();
        EXPECT_LT(At(200, 150).r, red);
        red = At(200, 150).r;
        EXPECT_EQ(At(10, 10), Blue);
    }
    // Also fails if no fade began, as the loop would then not run at all.
    EXPECT_GT(frames, 2);
    EXPECT_EQ(At(200, 150), Blue);
}

}
}
