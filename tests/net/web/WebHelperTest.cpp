/*
 * Sends web requests through a simulated connection and checks which handler gets the outcome, and
 * when. A request waits for a frame before it is sent, and its answer for another frame before the
 * callback runs. Images also pass through a folder on disk, which can answer a repeated download
 * without the web.
 */
#include "net/CmdFixture.h"
#include "net/web/EngineWebException.h"
#include "net/web/WebHelper.h"
#include "support/TestFolder.h"

namespace vantrel {
namespace {

class WebHelperTest : public CmdFixture {
protected:
    /// Starts the download, answers it, and runs the callbacks.
    void Answer(int32_t status, const std::string& body) {
        // Without this frame nothing has been sent yet that could be answered.
        Frame();
        web->Answer(status, body);
        Frame();
    }
    void Download(const char* url, bool useCache) {
        WebHelper::DownloadImage(
            url, [this](const String& image) { told += image + " "; },
            [this](const String& address, const String& error) { told += address + ": " + error; }, useCache);
    }

    const TestFolder folder;
    String told = "";
};

TEST_F(WebHelperTest, DownloadsInTheOrderOfTheCalls) {
    const auto note = [this](const String& data) { told += data; };
    WebHelper::SendRequest("http://one", note, nullptr);
    WebHelper::SendRequest("http://two", "body", Dictionary<String, String>{{"name", "value"}}, note, nullptr);
    EXPECT_TRUE(web->sent.empty());
    Frame();
    ASSERT_EQ(web->sent.size(), 2u);
    EXPECT_EQ(web->sent[0]->Url, "http://one");
    EXPECT_EQ(web->sent[0]->Method, "GET");
    EXPECT_EQ(web->sent[1]->Method, "POST");
    EXPECT_EQ(web->sent[1]->Body, "body");
    EXPECT_EQ(web->sent[1]->Headers.Get("name"), "value");
    web->Answer(200, "two");
    EXPECT_EQ(told, "");  // The callback runs only in the next frame.
    Frame();
    EXPECT_EQ(told, "two");
}

TEST_F(WebHelperTest, AlwaysCallsOneHandler) {
    // Clears the text first, so the result shows exactly the handlers that this one request
    // called, even if both ran.
    const auto fetch = [this](int32_t status, const char* body) {
        told = "";
        WebHelper::SendRequest<List<int32_t>>(
            "http://numbers", [this](const List<int32_t>& numbers) { told += Format("count {0}", numbers.Count()); },
            [this](const ExceptionRef&) { told += "error"; });
        Answer(status, body);
        return std::string(told);
    };
    EXPECT_EQ(fetch(200, "[1,2]"), "count 2");
    // The status is fine, but the list breaks off. Failing to read the body leads to the error
    // handler, just like status 500 with a readable body.
    EXPECT_EQ(fetch(200, "[1,"), "error");
    EXPECT_EQ(fetch(500, "[1,2]"), "error");

    int32_t status = 0;
    WebHelper::SendRequest("http://post", nullptr, nullptr, nullptr,
                           [&](const ExceptionRef& e) { status = e.As<EngineWebException>()->StatusCode; });
    Answer(503, "");
    EXPECT_EQ(status, 503);
}

TEST_F(WebHelperTest, ImagesStayInAFolderOfTheirOwn) {
    folder.Files->Write(JoinPath(folder.Files->DataFolder(), "logs.dat"), "logs");
    Download("http://host/logs.dat", true);
    Answer(200, "first");
    Download("http://other/logs.dat", true);
    Answer(200, "second");
    // Needs no answer and no frame, because the kept image is passed on during the call. The file
    // name is the same for both hosts, yet this address still gives "first", so the whole address
    // tells images apart.
    Download("http://host/logs.dat", true);
    EXPECT_EQ(told, "first second first ");
    EXPECT_EQ(web->sent.size(), 2u);
    EXPECT_EQ(folder.Files->Read(JoinPath(folder.Files->DataFolder(), "logs.dat")), "logs");

    // Without the cache the web is asked again although the image is kept, and the failure is
    // reported instead of the old image.
    Download("http://host/logs.dat", false);
    Answer(404, "");
    EXPECT_EQ(told, "first second first http://host/logs.dat: The server answered with an error");
}

TEST_F(WebHelperTest, ShowsImagesThatCannotBeKept) {
    // A file with the name of the image folder keeps the folder from being created, so saving
    // fails but the download must still succeed.
    folder.Files->Write(JoinPath(folder.Files->DataFolder(), "images"), "in the way of the folder");
    Download("http://host/image", true);
    Answer(200, "image");
    EXPECT_EQ(told, "image ");
}

TEST(EngineWebException, TakesTheStatusFromItsMessage) {
    // The digits of the message are joined into one number: 1, 1 and 500 give 11500. Without
    // digits, or with a number too large for 32 bits, the status is 404.
    for (const auto& [message, status] :
         {std::pair("404 Not Found", 404), {"HTTP/1.1 500 Error", 11500}, {"no digits", 404}, {"99999999999", 404}})
        EXPECT_EQ(EngineWebException(nullptr, nullptr, message).StatusCode, status);
}

}
}
