/*
 * Checks how pictures are decoded, scaled and cropped, how a queue loads and keeps them, and how
 * named frames are played. The bytes are small sample files or PNGs that pngOf writes and reads
 * back; damaged ones are made by cutting or overwriting them. For the queue, Gallery holds
 * requests back until answer is called, and run alternates that with steps of the clock, so a test
 * can look at the moment between question and answer.
 */
#include "device/Picture.h"

#include <gtest/gtest.h>

#include <fstream>

#include "base/Calendar.h"
#include "base/Clock.h"
#include "base/Http.h"
#include "device/Desktop.h"
#include "device/FrameAnimation.h"
#include "device/PictureQueue.h"
#include "tests/fuzz/Pictures.h"

namespace tilvora {
namespace {

std::string pngOf(const Bitmap& bitmap) {
    const std::string path = testing::TempDir() + "tilvora-picture.png";
    EXPECT_TRUE(writePng(bitmap, path));
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

/// The left half red, the right half clear.
Bitmap halves(int width, int height) {
    Bitmap bitmap(width, height);
    // The highest byte is alpha and the lowest red, so 0xFF0000FF is solid red. What is not filled
    // stays clear, as a new Bitmap is.
    for (int y = 0; y < height; ++y) std::fill_n(&bitmap.at(0, y), width / 2, 0xFF0000FF);
    return bitmap;
}

TEST(PictureTest, IsScaledCroppedAndRead) {
    const Bitmap picture = decode(pngOf(halves(40, 20)));
    ASSERT_EQ(picture.width, 40);
    EXPECT_EQ(pixel(picture, 5, 5), (Colour{0xFF0000, 1}));
    EXPECT_EQ(pixel(picture, 30, 5), (Colour{0, 0}));
    // Column 40 is just outside, as the last is 39, and reads as clear.
    EXPECT_EQ(pixel(picture, 40, 5), (Colour{0, 0}));
    EXPECT_EQ(pixel(onWhite(picture), 30, 5), (Colour{0xFFFFFF, 1}));

    // To fit 40 × 20 into 10 × 100 the width decides: a quarter, hence 10 × 5. The crop loses its
    // rows −5 to −1, which leaves 5, and its columns 18 to 21 straddle the edge between red and
    // clear at 20.
    const Bitmap small = fitted(picture, 10, 100), edge = cropped(picture, {18, -5, 4, 10});
    EXPECT_EQ((Point{double(small.width), double(small.height)}), (Point{10, 5}));
    EXPECT_EQ(pixel(small, 1, 2).rgb, 0xFF0000u);
    EXPECT_EQ((Point{double(edge.width), double(edge.height)}), (Point{4, 5}));
    EXPECT_EQ(pixel(edge, 1, 0).alpha, 1);
    EXPECT_EQ(pixel(edge, 2, 0).alpha, 0);
    // Half covered is half as strong in the same colour, not a darker one.
    EXPECT_EQ(pixel(scaled(picture, 1, 1), 0, 0).rgb, 0xFF0000u);
}

std::string with(std::string file, size_t at, const std::string& bytes) {
    // Overwrites and does not insert, so the bytes behind keep their places. A place beyond the
    // end of the file throws.
    return file.replace(at, bytes.size(), bytes);
}

/// A letter for the colour of each pixel in every third row.
std::string rowsOf(const Bitmap& bitmap) {
    std::string rows;
    for (int y = 0; y < bitmap.height; y += 3) {
        for (int x = 0; x < bitmap.width; ++x) {
            const auto [rgb, alpha] = pixel(bitmap, x, y);
            rows += alpha == 0 ? '.' : rgb == 0xFF0000 ? 'r' : rgb == 0x0000FF ? 'b' : rgb == 0xFFFFFF ? 'w' : '?';
        }
        rows += ' ';
    }
    return rows;
}

TEST(PictureTest, EachFormatIsRead) {
    using namespace pictures;
    const std::string red = std::string(1, '\x01'), interlaced = "\x40";
    EXPECT_EQ(rowsOf(decode(PNG)), "r. ");
    EXPECT_EQ(rowsOf(decode(GIF)), "rrrrrbbbbb rrrwwwwbbb bbbwwwwrrr bbbbbrrrrr ");
    EXPECT_EQ(rowsOf(decode(with(GIF, 28, red))), "rrrrrbbbbb rrr....bbb bbb....rrr bbbbbrrrrr ") << "white is clear";
    // Interlaced files bring their rows in another order, so the same data now land elsewhere: the
    // second and third row shown change places.
    EXPECT_EQ(rowsOf(decode(with(GIF, 42, interlaced))), "rrrrrbbbbb bbbwwwwrrr rrrwwwwbbb bbbbbrrrrr ");
    const Bitmap photo = decode(JPEG);
    ASSERT_EQ(photo.width, 16);
    EXPECT_GT(pixel(photo, 2, 4).rgb, 0xF00000u);
    EXPECT_GT(pixel(photo, 13, 4).rgb & 0xFF, 0xF0u);
}

TEST(PictureTest, PhotosStandAsTheCameraWasHeld) {
    // The unturned picture is 16 wide with red at x = 2. Turned by half, red is at 15 − 2 = 13;
    // orientations 6 and 8 swap the sides and bring it to the top or the bottom.
    const struct {
        char orientation;
        int x, y;  // of something red, which is on the left of the unturned picture
        bool isHigh;
    } cases[] = {{1, 2, 4, false}, {3, 13, 4, false}, {6, 4, 2, true}, {8, 4, 13, true}};
    for (const auto& c : cases) {
        // The length is given because the text has zero bytes in it, and would otherwise end at
        // the first. It is split before "Exif" since \x22 would swallow the E as another hex
        // digit. The 0x22 = 34 counts all but the first two bytes.
        std::string note(
            "\xFF\xE1\0\x22"
            "Exif\0\0MM\0\x2A\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0?\0\0\0\0\0\0",
            36);
        note[note.find('?')] = c.orientation;
        const Bitmap photo = decode(std::string(pictures::JPEG).insert(2, note));
        ASSERT_EQ(photo.height > photo.width, c.isHigh) << int(c.orientation);
        EXPECT_GT(pixel(photo, c.x, c.y).rgb, 0xF00000u) << int(c.orientation);
    }
}

TEST(PictureTest, DamagedAndHugeFilesAreEmpty) {
    using namespace pictures;
    // The size of the frame stands 5 bytes behind each of these marks. GIF puts the low byte first
    // and JPEG the high one, so \xFF\x0F in the one and \x0F\xFF in the other both say 4095.
    const size_t frame = GIF.find(','), head = JPEG.find("\xFF\xC0");
    const struct {
        const char* what;
        std::string bytes;
    } cases[] = {{"nothing", ""},
                 {"a text", "hello"},
                 {"half a PNG", PNG.substr(0, PNG.size() / 2)},
                 {"half a JPEG", JPEG.substr(0, JPEG.size() - 20)},
                 {"half a GIF", GIF.substr(0, GIF.size() - 10)},
                 {"a PNG that claims 16 million pixels in a row", with(PNG, 16, "\x01")},
                 {"a GIF whose frame is larger than it says first", with(GIF, frame + 5, "\xFF\xFF\xFF\xFF")},
                 {"a GIF with few colours for many pixels", with(GIF, frame + 5, "\xFF\x0F\xFF\x0F")},
                 {"a JPEG with few data for many pixels", with(JPEG, head + 5, "\x0F\xFF\x0F\xFF")}};
    for (const auto& [what, bytes] : cases) EXPECT_TRUE(decode(bytes).isEmpty()) << what;
}

/// A network with one picture, which counts who asks.
struct Gallery : Http {
    std::vector<std::string> asked;
    std::string picture = pngOf(halves(40, 20));
    bool isDown = false;

    void start(HttpRequest request, Callback<HttpReply> done) override {
        asked.push_back(request.address);
        waiting.push_back({request, done});
    }
    void answer() {
        // Takes the list away before answering, so a callback that starts another request adds to
        // a new list and not to the one being walked.
        for (auto& [request, done] : std::exchange(waiting, {})) {
            HttpReply reply{.status = isDown || contains(request.address, "missing") ? 404 : 200, .body = picture};
            if (contains(request.address, "text")) reply.body = "hello";
            done(reply);
        }
    }
    static bool contains(const std::string& text, const char* part) { return text.find(part) != std::string::npos; }

    struct Waiting {
        HttpRequest request;
        Callback<HttpReply> done;
    };
    std::vector<Waiting> waiting;
};

struct PictureQueueTest : testing::Test, Owner {
    void onPicture(const LoadedPicture& picture) {
        told +=
            picture.name + ":" + std::to_string(picture.failure) + " " + std::to_string(picture.bitmap.width) + ", ";
    }
    void onSettled() { told += "settled"; }
    std::string load(const std::string& address) {
        told.clear();
        // A new queue for each call, so what a second call gets without asking the network must
        // have been kept outside the queue.
        PictureQueue queue;
        queue.load({.name = "it", .address = address}, this, &PictureQueueTest::onPicture);
        run();
        return told;
    }
    void run() {
        // A step of time lets the queue send what is next, then the gallery answers. One round is
        // not enough where the queue holds some requests back.
        for (int i = 0; i < 4; ++i) {
            desktop.clock().advance(0.1);
            gallery.answer();
        }
    }

    ScriptedDesktop desktop;
    Gallery gallery;
    std::string told;
};

TEST_F(PictureQueueTest, ComeInOrderAndAllEnd) {
    PictureQueue queue(2);
    queue.listen(PICTURES_SETTLED, this, &PictureQueueTest::onSettled);
    const auto load = [&](const char* name, const char* address, int priority) {
        queue.load({.name = name, .address = address, .width = 20, .height = 20, .priority = priority}, this,
                   &PictureQueueTest::onPicture);
    };
    load("a", "https://host/missing.png", 0);
    load("b", "https://host/text.png", 0);
    load("c", "https://host/c.png", 1);
    load("d", "no/such/file.png", 0);
    desktop.clock().advance(0.1);
    EXPECT_EQ(gallery.asked, (std::vector<std::string>{"https://host/c.png", "https://host/missing.png"}));
    run();
    // Told as they end: a before c, though c was asked for first. Failure 1 is the missing picture
    // or file, 3 the bytes that are no picture. The width of c is 20 because 40 × 20 was fitted
    // into 20 × 20.
    EXPECT_EQ(told, "a:1 0, c:0 20, d:1 0, b:3 0, settled");
    EXPECT_EQ(queue.find("c")->height, 10);
    EXPECT_EQ(queue.find("a"), nullptr);
}

TEST_F(PictureQueueTest, ReleaseGivesUpWhatIsLoading) {
    PictureQueue queue;
    queue.load({.name = "a", .address = "https://host/a.png"}, this, &PictureQueueTest::onPicture);
    desktop.clock().advance(0.1);
    queue.release();
    // The answer to the request already sent arrives here, but nobody may be told.
    run();
    EXPECT_EQ(told, "");
}

TEST_F(PictureQueueTest, AreKeptByAddressWithoutTokens) {
    EXPECT_EQ(load("https://host/me?size=big&access_token=one"), "it:0 40, ");
    EXPECT_EQ(load("https://host/me?size=big&access_token=two"), "it:0 40, ");
    EXPECT_EQ(gallery.asked.size(), 1u);
    load("https://host/me?size=small&access_token=two");
    EXPECT_EQ(gallery.asked.size(), 2u);

    // A day later it may be another one; without a network the old one will do.
    desktop.clock().setWall(wallClock() + 25 * 60 * 60 * 1000);
    gallery.isDown = true;
    EXPECT_EQ(load("https://host/me?size=big"), "it:0 40, ");
    EXPECT_EQ(gallery.asked.size(), 3u);
}

TEST(FrameAnimationTest, PlaysFromAFrameAndEnds) {
    const ScriptedDesktop desktop;
    const auto holder = std::make_shared<Node>();
    for (const char* name : {"frame_1", "other", "frame_2", "frame_3"}) {
        holder->add(std::make_shared<Node>());
        holder->children().back()->setName(name);
    }
    struct Listener : Owner {
        int ends = 0;
        void onEnd() { ++ends; }
    } listener;
    FrameAnimation animation(holder);
    animation.listen(ANIMATION_COMPLETED, &listener, &Listener::onEnd);
    animation.play({.from = 2});
    EXPECT_TRUE(holder->child("frame_2")->isVisible() && !holder->child("frame_1")->isVisible());
    // At 24 frames a second, 1.5 frames after the start of 2 is the middle of 3, the last one; one
    // more is past the end. The child named "other" takes no time.
    desktop.clock().advance(1.5 / 24);
    EXPECT_EQ(animation.frame(), 3);
    desktop.clock().advance(1.0 / 24);
    EXPECT_EQ(listener.ends, 1);
    animation.play({.from = 2, .repeats = true});
    // Frames 2 and 3 make one round, so it is back at 2, where it was told to start, and not at 1.
    desktop.clock().advance(2.0 / 24);
    EXPECT_EQ(animation.frame(), 2);
}

}  // namespace
}  // namespace tilvora
