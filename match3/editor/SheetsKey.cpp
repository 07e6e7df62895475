/*
 * Obtains an access key for the online table by the OAuth protocol and disturbs the designer as
 * little as possible. It tries the stored key first, then a renewal with the stored refresh token,
 * and at last the browser. The last two ways share one function, which stores the new key so that
 * the next call finds it. For the browser, a small page on this device is polled once per frame
 * until the answer arrives or time runs out. An empty text stands for failure throughout.
 */
#include "match3/editor/SheetsKey.h"

#include "base/DateTime.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/app/Device.h"
#include "engine/app/Log.h"
#include "engine/content/Json.h"
#include "engine/files/Base64.h"
#include "engine/files/Files.h"
#include "engine/files/Preferences.h"
#include "engine/net/Web.h"
#include "engine/time/Clock.h"
#include "engine/time/RoutineOf.h"
#include "sdk/utilities/HashUtilities.h"

#include <arpa/inet.h>
#include <filesystem>
#include <optional>
#include <random>
#include <sys/socket.h>
#include <unistd.h>
#include <vector>

namespace Puzzle::Match3 {

using Base::EscapeForAddress;
using Engine::App;
using Engine::Json;

namespace {

/// Credentials of this application.
struct Client {
    std::string id, secret, authorizationAddress, tokenAddress;
};

/// Stored access of a user.
struct StoredKey {
    std::string key, refreshToken;
    std::int64_t expiryTime = 0; // of the key; see Now()
};

/// Returns the time in seconds since the first day of the year 1, in UTC.
std::int64_t Now() { return App().clock.UtcNow().Ticks() / Base::TimeSpan::TicksPerSecond; }

// A missing file and a damaged one both give an empty value, so callers check the fields that they
// need and not the file.
Json ReadJson(const std::string& path) {
    const auto text = Engine::Files::Read(path);
    const auto json = text ? Json::Parse(*text) : Json();
    return json ? *json : Json();
}

std::optional<Client> ReadClient() {
    const std::string path = App().preferences.GetText(SheetsKey::CredentialsKey);
    // No path means that access is not set up, which is no error. A file that lacks fields is
    // logged below.
    if (path.empty()) return {};
    const Json file = ReadJson(path);
    const Json& installed = file["installed"];
    Client client{installed["client_id"].Text(), installed["client_secret"].Text(), installed["auth_uri"].Text(),
                  installed["token_uri"].Text()};
    // Requests for a key, whether new or renewed, need both of these.
    if (!client.id.empty() && !client.tokenAddress.empty()) return client;
    Engine::Log::Error(path + " lacks \"client_id\" or \"token_uri\" in its object \"installed\"");
    return {};
}

/// Returns the file for the current user. Its name is a hash, since names of users may contain any characters.
std::string FileOfUser() {
    const std::string user = App().preferences.GetText(SheetsKey::UserKey);
    return App().settings.dataFolder + "/" + SheetsKey::Folder + "/" + Modules::General::HashUtilities::Sha1Hash(user);
}

StoredKey ReadStoredKey(const std::string& path) {
    const Json file = ReadJson(path);
    return {file["key"].Text(), file["renewal"].Text(), file["endsAt"].Integer()};
}

void StoreKey(const std::string& path, const StoredKey& stored) {
    namespace fs = std::filesystem;
    const fs::path folder = fs::path(path).parent_path();
    std::error_code problem;
    fs::create_directories(folder, problem);
    // Closes the folder to other accounts before the key is written into it. If the folder could
    // not be created, this call fails as well, so `problem` still tells of it.
    fs::permissions(folder, fs::perms::owner_all, problem);
    const Json file =
        Json::Object({{"key", stored.key}, {"renewal", stored.refreshToken}, {"endsAt", stored.expiryTime}});
    // A failure here is just a warning, because the caller already has the key and can use it
    // until it expires.
    if (problem || Engine::Files::Write(path, file.ToText()) != Engine::FileResult::Done)
        Engine::Log::Warning("The access to spreadsheets cannot be saved: the editor will ask for it again");
}

// The 32 random bytes become Base64 text for addresses, which is why the results are used below
// without escaping.
std::string MakeSecret() {
    std::random_device random;
    std::string bytes(32, '\0');
    for (char& byte : bytes) byte = static_cast<char>(random());
    return Engine::ToBase64Url(bytes);
}

// The "=" is part of the comparison, so "code" does not match "code_x=1". For
// "state=ab&code=4%2F5", the name "code" gives "4%2F5", still encoded.
std::string FindParameter(const std::string& query, const std::string& name) {
    for (const std::string& part : Base::Split(query, "&"))
        if (part.starts_with(name + "=")) return part.substr(name.size() + 1);
    return "";
}

/// Page on this device to which the browser returns with the answer. Other devices can't reach it.
class RedirectPage final {
public:
    // The socket must not block, because the page is polled from the frames of the editor.
    RedirectPage() : listener(socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0)) {
        // The port is left at 0, so the system picks a free one, and `getsockname` tells which. If
        // one of the steps fails, `port` stays 0 and no address is offered.
        sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        socklen_t length = sizeof address;
        auto* anyAddress = reinterpret_cast<sockaddr*>(&address);
        if (bind(listener, anyAddress, length) == 0 && listen(listener, 8) == 0 &&
            getsockname(listener, anyAddress, &length) == 0)
            port = ntohs(address.sin_port);
    }
    RedirectPage(const RedirectPage&) = delete;
    ~RedirectPage() {
        for (auto& visitor : visitors) close(visitor.socket);
        close(listener);
    }

    /// Returns an empty text if the page could not be opened.
    std::string Address() const { return port ? "http://127.0.0.1:" + std::to_string(port) : ""; }

    /// Answers the browsers that have connected. Returns the query of a request that contains the right `state`, or an
    /// empty text as long as there was none.
    std::string AnswerVisitors(const std::string& state) {
        // Takes in all waiting connections. When there are no more, the call returns -1 at once
        // and ends the loop.
        for (int next; (next = accept4(listener, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC)) >= 0;)
            visitors.push_back({next, ""});
        std::string query;
        std::erase_if(visitors, [&](Visitor& visitor) {
            char chunk[4096];
            // Gives -1 if nothing has arrived yet and 0 if the browser has closed the connection.
            // A request may come in pieces, so it is collected over several calls until the empty
            // line that ends its header.
            const auto size = recv(visitor.socket, chunk, sizeof chunk, 0);
            if (size > 0) visitor.request.append(chunk, static_cast<std::size_t>(size));
            const bool isComplete = visitor.request.find("\r\n\r\n") != std::string::npos;
            // A visitor stays while its request is incomplete, the connection is open and less
            // than 4096 bytes have come. Otherwise it is answered, if complete, and removed.
            if (!isComplete && size != 0 && visitor.request.size() < sizeof chunk) return false;
            constexpr std::string_view requestStart = "GET /?";
            // From "GET /?state=ab&code=xy HTTP/1.1" this takes "state=ab&code=xy". Browsers also
            // ask for other things, such as an icon; these requests get the reply but yield no
            // query.
            if (isComplete && visitor.request.starts_with(requestStart)) {
                const auto end = visitor.request.find(' ', requestStart.size());
                const std::string visitorQuery = visitor.request.substr(requestStart.size(), end - requestStart.size());
                // Ties the answer to the question that this run has asked. A request with another
                // state is not taken for it.
                if (FindParameter(visitorQuery, "state") == state) query = visitorQuery;
            }
            constexpr std::string_view reply =
                "HTTP/1.1 200 OK\r\nContent-Type: text/html; charset=utf-8\r\nConnection: close\r\n\r\n"
                "Готово. Вернитесь в редактор.";
            // Without this flag, a browser that has already gone would raise SIGPIPE, which ends
            // the program by default.
            if (isComplete) send(visitor.socket, reply.data(), reply.size(), MSG_NOSIGNAL);
            close(visitor.socket);
            return true;
        });
        return query;
    }

private:
    struct Visitor { // some browsers connect early, or never send a request
        int socket;
        std::string request;
    };

    const int listener;
    int port = 0;
    std::vector<Visitor> visitors;
};

/// Requests a key and stores it. Returns an empty text if that is refused.
Engine::RoutineOf<std::string> FetchKey(Client client, std::string grant, std::string file) {
    // `grant` goes into the body unchanged, so its values must already be URL-encoded.
    const Engine::OwnWebHandle request(
        App().web.Send({.address = client.tokenAddress,
                        .method = Engine::WebMethod::Post,
                        .headers = {{"Content-Type", "application/x-www-form-urlencoded"}},
                        .body = grant + "&client_id=" + EscapeForAddress(client.id) +
                                "&client_secret=" + EscapeForAddress(client.secret),
                        .timeLimit = 30}));
    co_await request;
    const auto answer = request.Answer() ? Json::Parse(request.Answer().body) : Json();
    const std::string key = answer ? (*answer)["access_token"].Text() : "";
    if (key.empty()) co_return "";
    // An answer to a renewal often has no new refresh token. The stored one is then kept, or the
    // designer would have to use the browser again after the next expiry.
    const std::string refreshToken = (*answer)["refresh_token"].Text(ReadStoredKey(file).refreshToken);
    // The service gives a duration in seconds, which becomes a point in time: with 3600, the key
    // ends one hour from now.
    StoreKey(file, {key, refreshToken, Now() + (*answer)["expires_in"].Integer()});
    co_return key;
}

/// Opens the page on which the designer grants access, waits for the answer, and fetches a key with it. Returns an
/// empty text if access is refused, or not granted in time.
Engine::RoutineOf<std::string> AskInBrowser(Client client, std::string file) {
    constexpr double MaxWait = 300; // seconds
    RedirectPage page;
    // The address holds the state and just a hash of the verifier. The verifier itself follows
    // with the request for the key, and shows that the same program asked for the code.
    const std::string state = MakeSecret(), verifier = MakeSecret();
    // The hash arrives as hexadecimal text, but the protocol wants its raw bytes in Base64, so it
    // is decoded first.
    const auto digest = Base::BytesFromHex(Base::Upper(Modules::General::HashUtilities::Sha256Hash(verifier)));
    const bool isAsked =
        !page.Address().empty() &&
        App().device.OpenAddress(client.authorizationAddress + "?response_type=code&access_type=offline&client_id=" +
                                 EscapeForAddress(client.id) + "&redirect_uri=" + EscapeForAddress(page.Address()) +
                                 "&scope=" + EscapeForAddress(App().preferences.GetText(SheetsKey::ScopeKey)) +
                                 "&state=" + state +
                                 "&code_challenge_method=S256&code_challenge=" + Engine::ToBase64Url(digest.value()));
    // If the page or the browser could not be opened, the loop is skipped and the result is empty
    // at once. Unscaled time keeps the limit at five minutes even if the game runs slower or is
    // paused.
    for (const double deadline = App().clock.UnscaledNow() + MaxWait;
         isAsked && App().clock.UnscaledNow() < deadline;) {
        co_await Engine::NextFrame();
        const std::string query = page.AnswerVisitors(state);
        if (query.empty()) continue;
        const std::string code = FindParameter(query, "code"); // still URL-encoded
        // The right state without a code means that access was refused, so waiting longer is
        // pointless.
        if (code.empty()) break;
        // The code is not escaped again, as "%2F" would turn into "%252F". The redirect address
        // must equal the one sent to the browser, so `page` has to keep its port until here.
        const auto key = co_await FetchKey(client,
                                           "grant_type=authorization_code&code=" + code + "&code_verifier=" + verifier +
                                               "&redirect_uri=" + EscapeForAddress(page.Address()),
                                           file);
        co_return key.value_or("");
    }
    co_return "";
}

Engine::Routine FindKey(SheetsKey::Done done) {
    constexpr int MinValidity = 60; // seconds that a stored key must still be valid
    const auto client = ReadClient();
    if (!client) {
        done("");
        co_return;
    }
    const std::string file = FileOfUser();
    const StoredKey stored = ReadStoredKey(file);
    std::string key;
    // A key that ends in 50 seconds is not used, as it might expire during the request. Without a
    // stored file the time is 0, and the check fails too.
    if (stored.expiryTime > Now() + MinValidity) key = stored.key;
    // If the renewal is refused, the key stays empty and the browser is next.
    if (key.empty() && !stored.refreshToken.empty())
        key = (co_await FetchKey(
                   *client, "grant_type=refresh_token&refresh_token=" + EscapeForAddress(stored.refreshToken), file))
                  .value_or("");
    if (key.empty()) key = (co_await AskInBrowser(*client, file)).value_or("");
    if (key.empty()) Engine::Log::Error("The editor has no access to the spreadsheets");
    done(key);
}

} // namespace

void SheetsKey::Ask(Done done) {
    // `FindKey` takes the callback by value, so it lives in the routine's frame for as long as the
    // designer needs.
    routine.Start([done = std::move(done)] { return FindKey(done); });
}

} // namespace Puzzle::Match3
