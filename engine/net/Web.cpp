/*
 * Runs HTTP requests over libcurl's multi interface, so that transfers advance a little in each
 * Web::Run() without blocking the frame. Send() sets up an easy handle for a WebExchange and adds
 * it to `running`; libcurl then calls TakeHeader() and TakeBody() with a raw pointer to that
 * exchange, and Finish() turns the outcome into a WebAnswer and calls the handler. The exchange is
 * shared with the WebHandles, and its `done` flag tells both sides that it is over. With
 * `simulated` set, Send() bypasses libcurl and Run().
 */
#include "engine/net/Web.h"

#include "base/Text.h"
#include "engine/app/Log.h"
#include "engine/files/Files.h"

#include <curl/curl.h>

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <cstdio>
#include <filesystem>

namespace Engine {

namespace {

constexpr long MaxSlowTime = 10;        // seconds
constexpr long KeepAliveTime = 5;       // seconds until a silent connection is checked
constexpr double DefaultTimeLimit = 30; // seconds; the player may have to wait for the answer
constexpr std::int64_t DefaultMaxAnswerBytes = 1 << 20, DefaultMaxFileBytes = 64 << 20;

// Indexed by the value of WebMethod, so both must keep the same order: WebMethod::Patch is 2 and
// gives "PATCH".
constexpr const char* MethodNames[] = {"GET", "POST", "PATCH", "DELETE", "PUT", "HEAD"};

} // namespace

// Owns what a transfer needs until its end. libcurl keeps raw pointers to this object, to the body
// in `request` and to `headers`, so the exchange must stay alive while its easy handle is in use.
// The easy handle must leave the multi handle before Close() frees it.
struct WebExchange {
    WebRequest request;
    Web::Handler handler;
    WebAnswer answer;
    CURL* easy = nullptr;
    curl_slist* headers = nullptr;
    std::FILE* file = nullptr;
    int fileError = 0;         // errno of a failed write
    std::int64_t received = 0; // bytes, unpacked
    bool done = false;

    // The body is collected under this name and gets its real one in Finish(), so that an
    // unfinished download is not taken for a whole file.
    std::string PartPath() const { return request.file + ".part"; }

    ~WebExchange() { Close(); }
    // Can be called repeatedly, since each member becomes null as it is freed. The easy handle
    // goes before the header list to which it points.
    void Close() {
        if (easy) curl_easy_cleanup(std::exchange(easy, nullptr));
        curl_slist_free_all(std::exchange(headers, nullptr));
        DropFile();
    }
    // The null test matters after Abort(): a new request may already write to the same partial
    // file when Run() closes the old exchange, which must not delete it then.
    void DropFile() {
        if (!file) return;
        std::fclose(std::exchange(file, nullptr));
        std::remove(PartPath().c_str());
    }

    // A return value other than the size of the piece makes libcurl end the transfer with an
    // error; Finish() finds the reason in `received` or `fileError`. With a limit of 1000 bytes,
    // pieces of 600 and 500 make 1100, so the second is refused.
    static std::size_t TakeBody(char* data, std::size_t size, std::size_t count, void* self) {
        auto& exchange = *static_cast<WebExchange*>(self);
        exchange.received += static_cast<std::int64_t>(size * count);
        if (exchange.received > exchange.request.maxBytes) return 0; // ends the request
        if (!exchange.request.file.empty()) {
            // `file` is null if Send() could not create it. The 0 then ends the request, and the
            // errno from Send() is kept.
            const std::size_t written = exchange.file ? std::fwrite(data, size, count, exchange.file) : 0;
            if (exchange.file && written < count) exchange.fileError = errno;
            return written * size;
        }
        exchange.answer.body.append(data, size * count);
        return size * count;
    }

    static std::size_t TakeHeader(char* data, std::size_t size, std::size_t count, void* self) {
        auto& headers = static_cast<WebExchange*>(self)->answer.headers;
        const std::string_view line(data, size * count);
        if (line.starts_with("HTTP/")) headers.clear(); // earlier headers are those of a redirection
        // Skips lines without a colon, such as the blank one after the last header. Only the first
        // colon divides: "A: 1:2" gives "A" and "1:2".
        if (const auto colon = line.find(':'); colon != line.npos)
            headers.emplace_back(Base::Trim(line.substr(0, colon)), Base::Trim(line.substr(colon + 1)));
        return size * count;
    }
};

// If a name occurs several times, the first one counts. The result points into `headers`, so it
// must not outlive the answer.
std::string_view WebAnswer::Header(std::string_view name) const {
    for (auto& [key, value] : headers)
        if (Base::EqualIgnoringCase(key, name)) return value;
    return {};
}

// An empty handle counts as done, so a routine that waits for it goes on at once.
bool WebHandle::IsDone() const { return !exchange || exchange->done; }

std::int64_t WebHandle::BytesReceived() const {
    curl_off_t received = 0;
    // Close() frees the easy handle at the end, so this returns 0 from then on.
    if (exchange && exchange->easy) curl_easy_getinfo(exchange->easy, CURLINFO_SIZE_DOWNLOAD_T, &received);
    return received;
}

float WebHandle::Progress() const {
    if (IsDone()) return 1;
    // A simulated request has no easy handle and stays at 0 until it is done.
    if (!exchange->easy) return 0;
    curl_off_t length = 0;
    curl_easy_getinfo(exchange->easy, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
    // 500 of 2000 bytes give 0.25. libcurl reports an unknown length as -1.
    return length > 0 ? static_cast<float>(BytesReceived()) / static_cast<float>(length) : 0;
}

void WebHandle::Abort() {
    // An answer that is already there stays as it is, so OwnWebHandle may abort in any case.
    if (IsDone()) return;
    exchange->done = true; // Run() removes it
    exchange->handler = nullptr;
    exchange->answer = {};
    exchange->DropFile(); // at once, since the file may be downloaded again
}

const WebAnswer& WebHandle::Answer() const {
    static const WebAnswer none;
    return exchange ? exchange->answer : none;
}

Web::Web() {
    curl_global_init(CURL_GLOBAL_DEFAULT);
    multi = curl_multi_init();
}

Web::~Web() {
    // Handles may outlive this object. `done` releases those who wait, and the result is still
    // Cancelled, as only Finish() would have changed it. Handlers are not called.
    for (auto& exchange : running) {
        curl_multi_remove_handle(multi, exchange->easy);
        exchange->Close();
        exchange->done = true;
    }
    curl_multi_cleanup(multi);
    curl_global_cleanup();
}

WebHandle Web::Send(WebRequest request, Handler handler) {
    auto exchange = std::make_shared<WebExchange>();
    const bool isFile = !request.file.empty();
    // A file without a limit of its own keeps 0, which also means no limit to libcurl; `minSpeed`
    // can still end it.
    if (request.timeLimit <= 0 && !isFile) request.timeLimit = DefaultTimeLimit;
    if (request.maxBytes <= 0) request.maxBytes = isFile ? DefaultMaxFileBytes : DefaultMaxAnswerBytes;
    exchange->request = std::move(request);
    exchange->handler = std::move(handler);
    if (simulated) {
        Simulate(exchange);
        return WebHandle(exchange);
    }
    const WebRequest& sent = exchange->request;
    CURL* easy = exchange->easy = curl_easy_init();
    std::string address; // a blank would break the request line
    for (const char character : sent.address) {
        if (character == ' ')
            address += "%20";
        else
            address += character;
    }
    curl_easy_setopt(easy, CURLOPT_URL, address.c_str());
    curl_easy_setopt(easy, CURLOPT_CUSTOMREQUEST, MethodNames[static_cast<int>(sent.method)]);
    const bool hasBody =
        sent.method == WebMethod::Post || sent.method == WebMethod::Patch || sent.method == WebMethod::Put;
    if (sent.method == WebMethod::Head) curl_easy_setopt(easy, CURLOPT_NOBODY, 1L); // no body in the answer
    // POSTFIELDS does not copy the body, so it must point into the exchange. The explicit size
    // allows zero bytes in the body and gives a POST without one the length 0. CUSTOMREQUEST keeps
    // the method's name, as POSTFIELDS alone would make each request a POST.
    if (!sent.body.empty() || hasBody) {
        curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(sent.body.size()));
        curl_easy_setopt(easy, CURLOPT_POSTFIELDS, sent.body.data());
    }
    for (auto& [name, value] : sent.headers)
        exchange->headers = curl_slist_append(exchange->headers, (name + ": " + value).c_str());
    curl_easy_setopt(easy, CURLOPT_HTTPHEADER, exchange->headers);
    // 2.5 seconds become 2500. Infinity is treated apart, because it cannot be converted to an
    // integer.
    const auto milliseconds = std::isinf(sent.timeLimit) ? 0 : static_cast<long>(sent.timeLimit * 1000); // 0 = no limit
    curl_easy_setopt(easy, CURLOPT_TIMEOUT_MS, milliseconds);
    for (const auto option : {CURLOPT_TCP_KEEPIDLE, CURLOPT_TCP_KEEPINTVL})
        curl_easy_setopt(easy, option, KeepAliveTime);
    curl_easy_setopt(easy, CURLOPT_TCP_KEEPALIVE, 1L); // a dead connection must end a request that has no time limit
    curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, readsFiles ? "http,https,file" : "http,https");
    // Leaves out "file" even if `readsFiles` is set, so a server cannot redirect to a local file.
    curl_easy_setopt(easy, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(easy, CURLOPT_MAXREDIRS, 10L);
    curl_easy_setopt(easy, CURLOPT_ACCEPT_ENCODING, "");
    curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L); // else the end of a request waits for the name server
    curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, &WebExchange::TakeBody);
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, exchange.get());
    curl_easy_setopt(easy, CURLOPT_HEADERFUNCTION, &WebExchange::TakeHeader);
    curl_easy_setopt(easy, CURLOPT_HEADERDATA, exchange.get());
    curl_easy_setopt(easy, CURLOPT_PRIVATE, exchange.get());
    if (!sent.file.empty()) {
        curl_easy_setopt(easy, CURLOPT_LOW_SPEED_LIMIT, static_cast<long>(sent.minSpeed));
        curl_easy_setopt(easy, CURLOPT_LOW_SPEED_TIME, MaxSlowTime);
        Files::MakeFolder(std::filesystem::path(sent.file).parent_path());
        exchange->file = std::fopen(exchange->PartPath().c_str(), "wb");
        // The request starts all the same, so that the failure reaches the handler by the usual
        // way through Finish(), as NoRoom.
        if (!exchange->file) {
            exchange->fileError = errno;
            Log::Error("The file of a download cannot be created: " + sent.file);
        }
    }
    curl_multi_add_handle(multi, easy);
    running.push_back(exchange);
    return WebHandle(exchange);
}

void Web::Simulate(const std::shared_ptr<WebExchange>& exchange) const {
    // The callback shares the exchange, so the answer may come after all handles are gone. The
    // test of `done` ignores a second answer, or one after Abort().
    simulated(exchange->request, [exchange](const WebAnswer& answer) {
        if (std::exchange(exchange->done, true)) return;
        exchange->answer = answer;
        if (!exchange->request.file.empty() && answer) Files::Write(exchange->request.file, answer.body);
        if (const auto handler = std::exchange(exchange->handler, nullptr))
            Guarded("the handler of a web answer", [&] { handler(exchange->answer); });
    });
}

void Web::Run() {
    if (running.empty()) return;
    // Removes aborted exchanges before curl_multi_perform() can pass them more data.
    std::erase_if(running, [&](const std::shared_ptr<WebExchange>& exchange) {
        if (!exchange->done) return false;
        curl_multi_remove_handle(multi, exchange->easy); // aborted
        exchange->Close();
        return true;
    });

    int active = 0;
    curl_multi_perform(multi, &active);
    // The results are copied first, because a message is no longer valid once its handle has been
    // removed.
    std::vector<std::pair<CURL*, int>> ended;
    for (int remaining = 0; const CURLMsg* message = curl_multi_info_read(multi, &remaining);)
        if (message->msg == CURLMSG_DONE) ended.emplace_back(message->easy_handle, message->data.result);

    for (auto& [easy, code] : ended) {
        // Searched anew for each result, since the handler of the one before may have called
        // Send(), which changes `running`.
        const auto found = std::find_if(running.begin(), running.end(), [&](auto& e) { return e->easy == easy; });
        // A share of its own, which keeps the exchange alive after erase() and while its handler
        // runs.
        const auto exchange = *found;
        if (exchange->done) continue; // aborted by the handler of another answer
        curl_multi_remove_handle(multi, easy);
        running.erase(found);
        Finish(*exchange, code);
    }
}

void Web::Finish(WebExchange& exchange, int code) {
    WebAnswer& answer = exchange.answer;
    long status = 0;
    curl_easy_getinfo(exchange.easy, CURLINFO_RESPONSE_CODE, &status);
    answer.status = static_cast<int>(status);
    if (code != CURLE_OK)
        answer.error = curl_easy_strerror(static_cast<CURLcode>(code));
    else if (status >= 400)
        answer.error = "HTTP status " + std::to_string(status);
    // Comes first, since a refusal by TakeBody() also arrives as an error code of libcurl. Of the
    // other errors, one after a status, such as a 200 that breaks off, is UnusableData; one
    // without a status is NoConnection.
    if (exchange.received > exchange.request.maxBytes || exchange.fileError)
        answer.result = WebResult::NoRoom;
    else if (code != CURLE_OK)
        answer.result = status ? WebResult::UnusableData : WebResult::NoConnection;
    else
        answer.result = status >= 400 ? WebResult::HttpError : WebResult::Success;

    if (!exchange.request.file.empty() && answer.result == WebResult::Success) {
        // fclose() writes what is still buffered, so only its result tells whether the file is
        // whole. Its errno is kept before later calls can change it.
        const bool written = exchange.file && std::fclose(std::exchange(exchange.file, nullptr)) == 0;
        if (!written && !exchange.fileError) exchange.fileError = errno;
        if (!written || Files::Move(exchange.PartPath(), exchange.request.file) != FileResult::Done) {
            std::remove(exchange.PartPath().c_str());
            answer.result = WebResult::NoRoom;
            answer.error = "The download could not be stored";
        }
    }
    // Deletes the partial file of a failed download, even if it holds the server's error page.
    // This precedes the handler, which may request the same file again.
    exchange.Close();
    exchange.done = true;
    if (exchange.fileError == ENOSPC || exchange.fileError == EDQUOT)
        Files::DiskFull().RaiseGuarded([] { Log::Exception("a handler of a full disk"); });
    // Taken out of the exchange, since a handler that holds its own WebHandle would otherwise keep
    // the exchange alive forever.
    if (const auto handler = std::exchange(exchange.handler, nullptr))
        Guarded("the handler of a web answer", [&] { handler(answer); });
}

void Web::SetReachability(Engine::Reachability value) {
    if (reachability == value) return;
    // Stored before the signal, so that handlers already read the new value from Reachability().
    reachability = value;
    ReachabilityChanged.RaiseGuarded([] { Log::Exception("a handler of the network's reachability"); }, value);
}

} // namespace Engine
