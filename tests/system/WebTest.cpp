/*
 * Sends real requests to small servers in the same process and checks both what the server saw and
 * what the caller got. Most tests build a request with Get and pass it to Fetch, which sends it
 * and blocks until OnFinished has delivered an outcome. A server's handler answers through its
 * connection, and returning false ends that connection. Handlers run apart from the test, so what
 * they share with it is read after an event or after the request has ended.
 */
#include "system/Web.h"

#include <netinet/in.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <sys/socket.h>

#include <cerrno>

#include "base/Number.h"
#include "base/text/Format.h"
#include "support/WebServer.h"
#include "system/SocketException.h"
#include "system/System.h"
#include "system/WaitEvent.h"
#include "system/WebException.h"

namespace vantrel {
namespace {

// What OnFinished was given. On success that is the response. An HTTP error such as 404 comes as a
// failure, and its response is then found inside the exception.
struct Outcome {
    Ref<WebResponse> Response;
    ExceptionRef Failure;

    /// Returns the status of the failure, or -1 if there is none.
    int32_t Status() const {
        // A failure of another type also gives -1.
        const auto* failure = Failure.As<WebException>();
        return failure ? static_cast<int32_t>(failure->Status()) : -1;
    }
};

/// Sends a request. The test can wait for its end.
struct Sent {
    explicit Sent(const Ref<WebRequest>& sent) : request(sent) {
        // The callback is set before sending because the request can end at once on another
        // thread. It keeps a pointer to this object, which therefore must not move.
        request->OnFinished = [this](const Ref<WebResponse>& response, const ExceptionRef& failure) {
            // The outcome is stored before the event is set, so whoever has waited can read it
            // without a lock.
            outcome = {response, failure};
            ended.Set();
        };
        System::Web().Send(request);
    }
    // The callback writes into this object, so it has to stay until the callback has run. The
    // event remains set, and waiting again after Result returns at once.
    ~Sent() { ended.Wait(); }
    const Outcome& Result() {
        ended.Wait();
        return outcome;
    }

    const Ref<WebRequest> request;
    Outcome outcome;
    WaitEvent ended;
};

Ref<WebRequest> Get(const String& url) {
    auto request = New<WebRequest>();
    request->Url = url;
    return request;
}

// The outcome is copied out before the temporary is destroyed.
Outcome Fetch(const Ref<WebRequest>& request) { return Sent(request).Result(); }

TEST(Web, SendsARequestAndGivesTheAnswer) {
    // Declared before the server whose handler writes to it, so it outlives the server.
    WebServer::Request seen;
    const WebServer server([&](const auto& request, const auto& connection) {
        seen = request;
        return connection.Send(WebServer::Answer("body \xff", "200 Fine", "X-Two: a\r\nx-two:  b \r\nEmpty:\r\n"));
    });
    const auto request = Get(server.Url("/segment.ashx?a=b"));
    request->Method = "POST";
    // The length is given because the text contains a zero byte, which would otherwise end it.
    request->Body = std::string_view("a\0b", 3);
    request->Headers.Add("server-method", "Touch");
    request->Headers.Add("Server-Method", "Twice");
    request->Headers.Add("empty", "");
    std::string steps;
    request->OnSending = [&] { steps += "sending "; };
    request->OnResponse = [&](const Ref<WebResponse>& response) {
        steps += "response " + std::to_string(response->StatusCode) + " " + std::to_string(response->ContentLength);
    };
    const auto [response, failure] = Fetch(request);
    ASSERT_TRUE(response);
    EXPECT_EQ(response->Body, "body \xff");
    // Fields whose names differ in case alone are joined in order, with the spaces around each
    // value removed: "a" and " b " give "a, b".
    EXPECT_EQ(response->Headers.Get("x-TWO"), "a, b");
    EXPECT_EQ(response->Headers.Get("Empty"), "");
    EXPECT_TRUE(response->Headers.Get("Missing").IsNull());
    // The length is 6: five characters and the byte 0xff.
    EXPECT_EQ(steps, "sending response 200 6");
    EXPECT_EQ(request->BytesReceived, 6);

    EXPECT_EQ(seen.Method, "POST");
    EXPECT_EQ(seen.Path, "/segment.ashx?a=b");
    EXPECT_EQ(seen.Body, std::string("a\0b", 3));
    EXPECT_EQ(seen.Header("server-method"), "Touch, Twice");
    // Header gives "" for a missing field as well, so only the raw text shows that the empty one
    // was sent.
    EXPECT_NE(seen.Headers.find("\r\nempty:"), std::string::npos);
    // A body doesn't bring a content type that the caller didn't ask for.
    EXPECT_EQ(seen.Header("Content-Type"), "");
}

TEST(Web, SendsEachMethodAsItIs) {
    std::string seen;
    const WebServer server([&](const auto& request, const auto& connection) {
        // Joins method, Content-Length and body. A POST without a body gives "POST0" because it
        // must still state its length, while a GET without one gives just "GET".
        seen += request.Method + request.Header("Content-Length") + request.Body + ' ';
        return connection.Send("HTTP/1.1 204 No Content\r\n\r\n");
    });
    for (const auto& [method, body] : {std::pair<String, String>("GET", nullptr), {"POST", nullptr}, {"POST", "b"},
                                       {"PUT", "b"}, {"GET", "b"}, {"HEAD", nullptr}, {"DELETE", nullptr}}) {
        const auto request = Get(server.Url());
        request->Method = method;
        request->Body = body;
        const auto response = Fetch(request).Response;
        ASSERT_TRUE(response) << method.CStr();
        EXPECT_EQ(response->StatusCode, 204);
        EXPECT_EQ(response->Body, "");
    }
    EXPECT_EQ(seen, "GET POST0 POST1b PUT1b GET1b HEAD DELETE ");
    // All seven requests share one connection, so none of the methods or bodies leaves it unusable
    // for the next.
    EXPECT_EQ(server.ConnectionCount(), 1);
}

TEST(Web, StreamsBothWays) {
    const std::string data(300'000, 'x');
    const WebServer server([&](const auto& request, const auto& connection) {
        return connection.Send(WebServer::Answer(request.Body));
    });
    const auto request = Get(server.Url());
    request->Method = "POST";
    // Fills the buffer from where the last call stopped. At the end `at` equals the size, copy
    // returns 0, and that 0 ends the body.
    request->ReadBody = [&, at = size_t{0}](std::span<char> to) mutable {
        const size_t count = data.copy(to.data(), to.size(), at);
        at += count;
        return count;
    };
    std::string received;
    request->OnData = [&](std::string_view piece) { received += piece; };
    const auto response = Fetch(request).Response;
    ASSERT_TRUE(response);
    // Data handed to OnData is not collected in Body too.
    EXPECT_EQ(response->Body, "");
    EXPECT_TRUE(received == data);
}

TEST(Web, TellsOnlyOfTheLastAnswer) {
    const WebServer server([](const auto& request, const auto& connection) {
        if (request.Path == "/moved")
            return connection.Send(WebServer::Answer("old", "301 Moved", "Location: /new\r\nOld: 1\r\n"));
        // Two answers precede the final one here: the redirection and this interim 102. Neither
        // may leave its headers behind or reach OnResponse.
        return connection.Send("HTTP/1.1 102 Processing\r\nOld: 1\r\n\r\n" + WebServer::Answer("new"));
    });
    const auto request = Get(server.Url("/moved"));
    int count = 0;
    request->OnResponse = [&](const auto&) { ++count; };
    const auto response = Fetch(request).Response;
    ASSERT_TRUE(response);
    EXPECT_EQ(response->StatusCode, 200);
    EXPECT_EQ(response->Body, "new");
    EXPECT_TRUE(response->Headers.Get("Old").IsNull());
    EXPECT_EQ(count, 1);
}

TEST(Web, SendsNoProxyWhatIsForThisMachine) {
    const auto answer = [](const char* text) {
        return [=](const auto&, const auto& connection) { return connection.Send(WebServer::Answer(text)); };
    };
    const WebServer server(answer("server")), proxy(answer("proxy"));
    const auto port = ToString(server.Port());
    const auto set = [](const char* address) {
        // A null address removes the variables again, so that later tests aren't sent to the
        // proxy.
        for (const char* name : {"http_proxy", "ALL_PROXY"}) address ? setenv(name, address, 1) : unsetenv(name);
    };
    set(proxy.Url().CStr());
    // The first three are this machine and must bypass the proxy; the IPv6 one gets no answer,
    // which shows that the proxy wasn't asked. The last two merely look local: one is a longer
    // host name, and in the other "localhost:80" is the user part before the @.
    const struct {
        String url;
        const char* answer;  // "" if there is no answer
    } cases[] = {
        {"http://127.0.0.1:" + port, "server"},
        {"http://LocalHost:" + port + "/a@b", "server"},
        {"http://[::1]:" + port + "/", ""},
        {"http://127.0.0.1.example.invalid/", "proxy"},
        {"http://localhost:80@example.invalid/", "proxy"},
    };
    for (const auto& c : cases) {
        const auto outcome = Fetch(Get(c.url));
        EXPECT_EQ(outcome.Response ? outcome.Response->Body : "", c.answer) << c.url.View();
    }
    set(nullptr);
}

TEST(Web, TakesNoSecretsWhereARedirectionLeads) {
    std::atomic<int> arrived = 0;
    // It has a port of its own, so being sent there means leaving the first server's origin.
    const WebServer other([&](const auto&, const auto& connection) {
        ++arrived;
        return connection.Send(WebServer::Answer("elsewhere"));
    });
    const WebServer server([&](const auto&, const auto& connection) {
        return connection.Send(
            WebServer::Answer("moved", "307 Moved", Format("Location: {0}\r\n", other.Url()).View()));
    });
    // A plain GET carries nothing secret and is followed.
    EXPECT_TRUE(Fetch(Get(server.Url())).Response);
    EXPECT_EQ(arrived, 1);
    const auto withBody = Get(server.Url());
    withBody->Method = "POST";
    withBody->Body = "secret";
    const auto withKey = Get(server.Url());
    withKey->Headers.Add("signin-authKey", "secret");
    for (const auto& request : {withBody, withKey}) {
        std::string read;
        // The text of the refused redirection must not reach the caller as if it were the answer.
        request->OnData = [&](std::string_view piece) { read += piece; };
        const auto result = Fetch(request);
        EXPECT_EQ(result.Status(), static_cast<int32_t>(WebExceptionStatus::ProtocolError));
        EXPECT_EQ(read, "");
    }
    // Still 1, from the plain GET: neither request with a secret got there.
    EXPECT_EQ(arrived, 1);
}

TEST(Web, RepeatsOnlyWhatChangesNothing) {
    std::atomic<int> received = 0;
    const WebServer server([&](const auto& request, const auto& connection) {
        if (request.Path == "/first") return connection.Send(WebServer::Answer(""));
        ++received;
        // Closes the connection without a word, so the client can't know whether the request was
        // carried out.
        return false;
    });
    for (const auto& [method, count] : {std::pair("GET", 2), {"POST", 1}, {"DELETE", 1}}) {
        // Leaves an open connection for the next request to reuse. When that one is closed, a GET
        // is sent a second time, giving 2, but a POST or DELETE might act twice and stays at 1.
        Fetch(Get(server.Url("/first")));
        received = 0;
        const auto request = Get(server.Url("/closed"));
        request->Method = method;
        EXPECT_EQ(Fetch(request).Failure.As<WebException>()->Status(), WebExceptionStatus::ConnectionClosed);
        EXPECT_EQ(received, count) << method;
    }
}

TEST(Web, TellsFailuresApart) {
    int refused;
    {
        // Takes a free port and gives it up again, so that nothing is listening there when the
        // request comes.
        const WebServer gone([](const auto&, const auto&) { return false; });
        refused = gone.Port();
    }
    const WebServer server([](const auto& request, const auto& connection) {
        if (request.Path == "/reset") connection.Reset();
        if (request.Path == "/cut") connection.Send("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\nhalf");
        if (request.Path == "/garbage") connection.Send("no answer at all\r\n\r\n");
        // Sends the same 4 of 10 bytes as "/cut", but then keeps the connection open. That makes
        // the difference between a broken answer and a timeout.
        if (request.Path == "/silent") connection.Send("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\nhalf");
        if (request.Path == "/late" || request.Path == "/silent") connection.AwaitClose();
        if (request.Path == "/missing") return connection.Send(WebServer::Answer("why", "404 Not Found"));
        if (request.Path == "/around")
            return connection.Send(WebServer::Answer("", "302 Found", "Location: /around\r\n"));
        return false;
    });
    // Replies in plain text to a client that expects TLS.
    const WebServer withoutTls(
        [](const auto&, const auto& connection) { return connection.Send("HTTP/1.1 400 No\r\n"); });
    const WebServer resetting([](const auto&, const auto& connection) { return connection.Reset(), false; });
    const auto secure = [](const WebServer& to) { return "https://127.0.0.1:" + std::to_string(to.Port()); };
    struct Case {
        String Url;
        WebExceptionStatus Status;
        // Also stands for having no SocketException inside, as the comparison below treats both
        // alike.
        SocketError Socket = SocketError::Unknown;
    };
    for (const auto& [url, status, socket] : {
             Case{"http://127.0.0.1:" + std::to_string(refused), WebExceptionStatus::ConnectFailure,
                  SocketError::ConnectionRefused},
             {"http://name.invalid/", WebExceptionStatus::NameResolutionFailure, SocketError::HostNotFound},
             {server.Url("/reset"), WebExceptionStatus::ReceiveFailure, SocketError::ConnectionReset},
             {server.Url("/closed"), WebExceptionStatus::ConnectionClosed},
             {server.Url("/cut"), WebExceptionStatus::ReceiveFailure},
             {server.Url("/garbage"), WebExceptionStatus::ServerProtocolViolation},
             {server.Url("/around"), WebExceptionStatus::ServerProtocolViolation},
             {server.Url("/late"), WebExceptionStatus::Timeout},
             {server.Url("/silent"), WebExceptionStatus::Timeout},
             {server.Url("/missing"), WebExceptionStatus::ProtocolError},
             {secure(withoutTls), WebExceptionStatus::SecureChannelFailure},
             {secure(server), WebExceptionStatus::ConnectionClosed},
             {secure(resetting), WebExceptionStatus::ReceiveFailure, SocketError::ConnectionReset},
             {"file:///etc/passwd", WebExceptionStatus::UnknownError},
             {"http://[", WebExceptionStatus::UnknownError},
             {nullptr, WebExceptionStatus::UnknownError},
         }) {
        const auto request = Get(url);
        // Timeout ends a request that gets no answer at all, Patience one whose answer stops
        // midway. Both are reported as Timeout. The url can be null, hence ViewOrEmpty.
        if (url.ViewOrEmpty().ends_with("/late")) request->Timeout = 50;
        if (url.ViewOrEmpty().ends_with("/silent")) request->Patience = 1;
        const auto [response, failure] = Fetch(request);
        EXPECT_FALSE(response);
        const auto* web = failure.As<WebException>();
        ASSERT_TRUE(web) << url.ViewOrEmpty();
        // Compared as text so that a mismatch prints names.
        EXPECT_EQ(ToString(web->Status()), ToString(status)) << url.ViewOrEmpty() << " " << web->Message().CStr();
        const auto* inner = web->Inner().As<SocketException>();
        EXPECT_EQ(inner ? inner->Error() : SocketError::Unknown, socket) << url.ViewOrEmpty();
        if (status == WebExceptionStatus::ProtocolError) {
            // The answer to a failed request isn't lost: its status and body come with the
            // exception.
            ASSERT_TRUE(web->Response());
            EXPECT_EQ(web->Response()->StatusCode, 404);
            EXPECT_EQ(web->Response()->Body, "why");
        }
    }
    // The error has the number of Windows, not of this system.
    EXPECT_EQ(static_cast<int32_t>(SocketException::FromSystem(ENETUNREACH).Error()), 10051);
}

TEST(Web, AbortsAtAnyTime) {
    WaitEvent arrived, closed;
    bool wasReset = false;
    const WebServer server([&](const auto& request, const auto& connection) {
        if (request.Path == "/answer") return connection.Send(WebServer::Answer("x"));
        connection.Send("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\nhalf");
        arrived.Set();
        // Stored before `closed` is set and read after waiting for it.
        wasReset = connection.AwaitClose();
        closed.Set();
        return false;
    });
    const auto cancelled = static_cast<int32_t>(WebExceptionStatus::RequestCancelled);
    const auto early = Get(server.Url("/answer"));
    // An abort before sending is remembered, so the request then fails without an answer although
    // the server would give one.
    System::Web().Abort(early);
    EXPECT_EQ(Fetch(early).Status(), cancelled);

    Sent waiting(Get(server.Url("/wait")));
    // From here on the request is known to be in the middle of its answer.
    arrived.Wait();
    // Other requests still work.
    EXPECT_TRUE(Fetch(Get(server.Url("/answer"))).Response);
    System::Web().Abort(waiting.request);
    // Aborting twice has no further effect.
    System::Web().Abort(waiting.request);
    EXPECT_EQ(waiting.Result().Status(), cancelled);
    closed.Wait();
    EXPECT_TRUE(wasReset) << "The system would still send the request when the network is back";

    const auto late = Get(server.Url("/answer"));
    EXPECT_TRUE(Fetch(late).Response);
    // The request has already ended, so this must change nothing, neither for it nor for the next
    // one.
    System::Web().Abort(late);
    EXPECT_TRUE(Fetch(Get(server.Url("/answer"))).Response);
}

TEST(Web, GivesBackWhatACallbackThrows) {
    const WebServer server([](const auto&, const auto& connection) { return connection.Send(WebServer::Answer("x")); });
    const Action<> fail([] { throw FormatException("mine"); });
    // Each round makes a different callback throw. The caller gets that same exception as the
    // failure, not one wrapped in a WebException.
    for (int i = 0; i < 4; ++i) {
        const auto request = Get(server.Url());
        if (i == 0) request->OnSending = fail;
        if (i == 1) request->OnResponse = [&](const auto&) { fail(); };
        if (i == 2) request->OnData = [&](std::string_view) { fail(); };
        // The comma gives the lambda a number to return, although the throw comes first.
        if (i == 3) request->ReadBody = [&](std::span<char>) { return fail(), 0; };
        const auto failure = Fetch(request).Failure;
        EXPECT_TRUE(failure.As<FormatException>()) << i;
    }
}

TEST(Web, ServesManyAtOnceOverTenConnections) {
    const WebServer server([](const auto& request, const auto& connection) {
        // Echoing the path shows whether an answer ever reaches the wrong request.
        return connection.Send(WebServer::Answer(request.Path));
    });
    constexpr int Count = 300;
    // Held by pointer because each callback refers to its object, which a growing vector would
    // otherwise have to move.
    std::vector<std::unique_ptr<Sent>> all;
    for (int i = 0; i < Count; ++i) all.push_back(std::make_unique<Sent>(Get(server.Url("/" + std::to_string(i)))));
    for (int i = 0; i < Count; ++i) {
        const auto response = all[static_cast<size_t>(i)]->Result().Response;
        ASSERT_TRUE(response);
        EXPECT_EQ(response->Body, "/" + std::to_string(i));
    }
    // The 300 requests have to queue for at most ten connections.
    EXPECT_LE(server.ConnectionCount(), 10);
}

TEST(Web, SendHereServesItsCallersThreadAndRetriesFromTheEnd) {
    std::atomic<int> count = 0;
    const WebServer server([&](const auto&, const auto& connection) {
        // The first two requests are closed unanswered and the third gets the text.
        return ++count > 2 && connection.Send(WebServer::Answer("at last"));
    });
    WaitEvent done;
    std::string body;
    // Declared first because this callback and `send` call each other. `send` copies it into the
    // request, so it must be assigned before the first call.
    Action<const Ref<WebResponse>&, const ExceptionRef&> onFinished;
    const auto send = [&] {
        const auto request = Get(server.Url());
        request->OnFinished = onFinished;
        System::Web().SendHere(request);
    };
    onFinished = [&](const Ref<WebResponse>& response, const ExceptionRef&) {
        // Starts the next request from within the end of the last one, which SendHere has to
        // allow.
        if (!response) return send();
        body = response->Body;
        done.Set();
    };
    send();
    done.Wait();
    EXPECT_EQ(body, "at last");
}

/// A server with a self-signed certificate. It accepts one TLS connection.
class UntrustedServer {
public:
    // The certificate names the host and is valid from an hour ago until an hour from now, so what
    // remains to object to is that nobody but itself vouches for it.
    UntrustedServer() {
        const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(EVP_EC_gen("P-256"), &EVP_PKEY_free);
        const std::unique_ptr<X509, decltype(&X509_free)> certificate(X509_new(), &X509_free);
        X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -3600);
        X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 3600);
        X509_set_pubkey(certificate.get(), key.get());
        auto* name = X509_get_subject_name(certificate.get());
        const auto* host = reinterpret_cast<const unsigned char*>("127.0.0.1");
        X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, host, -1, -1, 0);
        // The issuer is the subject itself, which makes it self-signed.
        X509_set_issuer_name(certificate.get(), name);
        // Signing comes last because the signature covers the fields set above.
        X509_sign(certificate.get(), key.get(), EVP_sha256());
        // The context takes its own references, so the certificate and key may be released when
        // the constructor ends.
        SSL_CTX_use_certificate(_context.get(), certificate.get());
        SSL_CTX_use_PrivateKey(_context.get(), key.get());
        _listener = socket(AF_INET, SOCK_STREAM, 0);
        // Listening without binding first lets the system choose a free port, which getsockname
        // then tells.
        listen(_listener, 1);
        sockaddr_in address;
        socklen_t size = sizeof address;
        getsockname(_listener, reinterpret_cast<sockaddr*>(&address), &size);
        _port = ntohs(address.sin_port);
        _thread = std::thread([this] {
            const int client = accept(_listener, nullptr, nullptr);
            const std::unique_ptr<SSL, decltype(&SSL_free)> ssl(SSL_new(_context.get()), &SSL_free);
            SSL_set_fd(ssl.get(), client);
            accepted = SSL_accept(ssl.get()) == 1;
            close(client);
        });
    }
    ~UntrustedServer() {
        // The thread ends after one client, so a test must connect once or this waits forever.
        _thread.join();
        close(_listener);
    }
    String Url() const { return "https://127.0.0.1:" + std::to_string(_port); }

    bool accepted = false;

private:
    // Initialized before the constructor's body uses it, and released after the destructor has
    // joined the thread that needs it.
    const std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> _context{SSL_CTX_new(TLS_server_method()), &SSL_CTX_free};
    int _listener, _port;
    std::thread _thread;
};

TEST(Web, TrustsNobodyWhomTheMachineDoesnt) {
    const UntrustedServer server;
    EXPECT_EQ(Fetch(Get(server.Url())).Status(), static_cast<int32_t>(WebExceptionStatus::TrustFailure));
}

// Names are compared without regard to case. "B" joins the existing "b", Set replaces the value of
// "a", and removing "C" takes away "c", so two entries remain, with "b" still first.
TEST(WebHeaders, KeepTheirOrderAndRefuseWhatWouldBreakOut) {
    WebHeaders headers;
    headers.Add("b", "1");
    headers.Add("a", "2");
    headers.Add("B", "3");
    headers.Set("A", "4");
    headers.Add("c", "5");
    headers.Remove("C");
    EXPECT_EQ(headers.Get("b"), "1, 3");
    EXPECT_EQ(headers.Get("a"), "4");
    EXPECT_EQ(headers.All().Count(), 2);
    EXPECT_EQ(headers.All()[0].Name, "b");
    // A line break in a name or value would start a header of its own, and a colon would end the
    // name early. Empty and null names are refused too.
    for (const auto& [name, value] : {std::pair<String, String>("a", "x\r\nHost: other"), {"a", "x\ny"},
                                      {"a\r\nb", "x"}, {"a: b", "x"}, {"", "x"}, {nullptr, "x"}})
        EXPECT_THROW(headers.Add(name, value), ArgumentException);
}

}
}
