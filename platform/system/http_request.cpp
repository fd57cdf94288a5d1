// Web requests. One thread works on all of them; what it shares with the nodes is plain data, and a node takes its
// finished job in a frame of its own.

#include <godot_cpp/classes/http_request.hpp>

#include "system/files.h"

#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/core/error_macros.hpp>
#include <godot_cpp/variant/callable_method_pointer.hpp>

#include <curl/curl.h>

#include <atomic>
#include <cstring>
#include <mutex>
#include <thread>
#include <vector>

namespace godot {

ENGINE_CLASS_IMPL(HTTPRequest)
ENGINE_CLASS_IMPL(HTTPClient)

struct HttpJob {
	std::string url, method, body;
	std::vector<std::string> headers;
	double timeout_s = 0;
	int max_redirects = 8;
	int64_t body_limit = -1;
	uint64_t frame = 0; // in which it was asked for

	std::atomic<bool> is_cancelled = false;
	std::atomic<bool> is_done = false; // what follows belongs to the node from then on
	int result = HTTPRequest::RESULT_REQUEST_FAILED;
	long code = 0;
	std::vector<std::string> answer_headers;
	std::string answer;
};

namespace {

constexpr size_t kHeadersMost = 64 * 1024; // of one answer, in bytes

struct Transfer {
	std::shared_ptr<HttpJob> job;
	CURL *curl = nullptr;
	curl_slist *headers = nullptr;
	size_t header_bytes = 0;
	bool is_too_long = false;

	~Transfer() {
		curl_easy_cleanup(curl);
		curl_slist_free_all(headers);
	}
};

size_t take_header(char *text, size_t size, size_t count, void *to) {
	Transfer &transfer = *static_cast<Transfer *>(to);
	size_t length = size * count;
	transfer.header_bytes += length;
	if (transfer.header_bytes > kHeadersMost)
		return 0;
	std::string line(text, length);
	while (!line.empty() && (line.back() == '\n' || line.back() == '\r'))
		line.pop_back();
	if (line.rfind("HTTP/", 0) == 0)
		transfer.job->answer_headers.clear(); // those of a redirect came first
	else if (!line.empty())
		transfer.job->answer_headers.push_back(line);
	return length;
}

size_t take_body(char *bytes, size_t size, size_t count, void *to) {
	Transfer &transfer = *static_cast<Transfer *>(to);
	HttpJob &job = *transfer.job;
	if (job.body_limit >= 0 && int64_t(job.answer.size() + size * count) > job.body_limit) {
		transfer.is_too_long = true;
		return 0;
	}
	job.answer.append(bytes, size * count);
	return size * count;
}

int result_of(CURLcode code, const Transfer &transfer) {
	if (transfer.is_too_long)
		return HTTPRequest::RESULT_BODY_SIZE_LIMIT_EXCEEDED;
	switch (code) {
		case CURLE_OK: return HTTPRequest::RESULT_SUCCESS;
		case CURLE_COULDNT_CONNECT: return HTTPRequest::RESULT_CANT_CONNECT;
		case CURLE_COULDNT_RESOLVE_HOST: return HTTPRequest::RESULT_CANT_RESOLVE;
		case CURLE_SSL_CONNECT_ERROR:
		case CURLE_PEER_FAILED_VERIFICATION:
		case CURLE_SSL_CERTPROBLEM:
		case CURLE_SSL_CIPHER:
		case CURLE_SSL_CACERT_BADFILE:
		case CURLE_SSL_ISSUER_ERROR: return HTTPRequest::RESULT_TLS_HANDSHAKE_ERROR;
		case CURLE_GOT_NOTHING: return HTTPRequest::RESULT_NO_RESPONSE;
		case CURLE_BAD_CONTENT_ENCODING: return HTTPRequest::RESULT_BODY_DECOMPRESS_FAILED;
		case CURLE_TOO_MANY_REDIRECTS: return HTTPRequest::RESULT_REDIRECT_LIMIT_REACHED;
		case CURLE_OPERATION_TIMEDOUT: return HTTPRequest::RESULT_TIMEOUT;
		case CURLE_UNSUPPORTED_PROTOCOL:
		case CURLE_URL_MALFORMAT: return HTTPRequest::RESULT_REQUEST_FAILED;
		default: return HTTPRequest::RESULT_CONNECTION_ERROR;
	}
}

class HttpWorker {
public:
	// Never destroyed before the end of the process, and then before the libraries below it.
	static HttpWorker &get() {
		static HttpWorker worker;
		return worker;
	}

	void add(const std::shared_ptr<HttpJob> &job) {
		{
			std::lock_guard lock(mutex);
			waiting.push_back(job);
		}
		curl_multi_wakeup(multi);
	}

	void wake() { curl_multi_wakeup(multi); }

private:
	HttpWorker() {
		curl_global_init(CURL_GLOBAL_DEFAULT);
		multi = curl_multi_init();
		thread = std::thread([this] { work(); });
	}

	~HttpWorker() {
		is_over = true;
		curl_multi_wakeup(multi);
		thread.join();
		curl_multi_cleanup(multi);
	}

	void work();
	void start(const std::shared_ptr<HttpJob> &job);
	void finish(size_t index, int result);

	CURLM *multi = nullptr;
	std::thread thread;
	std::atomic<bool> is_over = false;
	std::mutex mutex;
	std::vector<std::shared_ptr<HttpJob>> waiting; // guarded by the mutex
	std::vector<std::unique_ptr<Transfer>> running;
};

void HttpWorker::start(const std::shared_ptr<HttpJob> &job) {
	auto transfer = std::make_unique<Transfer>();
	transfer->job = job;
	CURL *curl = transfer->curl = curl_easy_init();
	for (const std::string &header : job->headers)
		transfer->headers = curl_slist_append(transfer->headers, header.c_str());
	transfer->headers = curl_slist_append(transfer->headers, "Expect:"); // small servers don't answer it: a second lost

	curl_easy_setopt(curl, CURLOPT_URL, job->url.c_str());
	curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
	curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
	curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, job->max_redirects == 0 ? 0L : 1L);
	curl_easy_setopt(curl, CURLOPT_MAXREDIRS, long(job->max_redirects));
	curl_easy_setopt(curl, CURLOPT_PROXY, ""); // the engine knows no proxy from the environment
	curl_easy_setopt(curl, CURLOPT_USERAGENT, "Kestova");
	curl_easy_setopt(curl, CURLOPT_ACCEPT_ENCODING, "gzip, deflate");
	curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
	curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L); // the game's end doesn't wait for a name server
	curl_easy_setopt(curl, CURLOPT_HTTPHEADER, transfer->headers);
	if (job->timeout_s > 0)
		curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS, MAX(1L, long(job->timeout_s * 1000)));
	if (job->method == "HEAD")
		curl_easy_setopt(curl, CURLOPT_NOBODY, 1L);
	if (job->method == "POST" || !job->body.empty()) {
		curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(job->body.size()));
		curl_easy_setopt(curl, CURLOPT_POSTFIELDS, job->body.c_str());
	}
	if (job->method != "GET" && job->method != "HEAD" && job->method != "POST")
		curl_easy_setopt(curl, CURLOPT_CUSTOMREQUEST, job->method.c_str());
	curl_easy_setopt(curl, CURLOPT_HEADERFUNCTION, take_header);
	curl_easy_setopt(curl, CURLOPT_HEADERDATA, transfer.get());
	curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, take_body);
	curl_easy_setopt(curl, CURLOPT_WRITEDATA, transfer.get());
	curl_multi_add_handle(multi, curl);
	running.push_back(std::move(transfer));
}

void HttpWorker::finish(size_t index, int result) {
	std::unique_ptr<Transfer> transfer = std::move(running[index]);
	running.erase(running.begin() + long(index));
	HttpJob &job = *transfer->job;
	job.result = result;
	curl_easy_getinfo(transfer->curl, CURLINFO_RESPONSE_CODE, &job.code);
	curl_multi_remove_handle(multi, transfer->curl);
	if (result != HTTPRequest::RESULT_SUCCESS) {
		job.answer.clear();
		job.answer_headers.clear();
		job.code = 0;
	}
	job.is_done = true;
}

void HttpWorker::work() {
	while (!is_over) {
		std::vector<std::shared_ptr<HttpJob>> fresh;
		{
			std::lock_guard lock(mutex);
			fresh.swap(waiting);
		}
		for (const std::shared_ptr<HttpJob> &job : fresh)
			start(job);
		for (size_t i = running.size(); i-- > 0;) {
			if (running[i]->job->is_cancelled)
				finish(i, HTTPRequest::RESULT_REQUEST_FAILED);
		}
		int left = 0;
		curl_multi_perform(multi, &left);
		while (CURLMsg *message = curl_multi_info_read(multi, &left)) {
			for (size_t i = 0; i < running.size(); i++) {
				if (message->msg == CURLMSG_DONE && running[i]->curl == message->easy_handle) {
					finish(i, result_of(message->data.result, *running[i]));
					break;
				}
			}
		}
		curl_multi_poll(multi, nullptr, 0, 1000, nullptr);
	}
	while (!running.empty())
		finish(running.size() - 1, HTTPRequest::RESULT_REQUEST_FAILED);
}

const char *const kMethods[] = { "GET", "HEAD", "POST", "PUT", "DELETE", "OPTIONS", "TRACE", "CONNECT", "PATCH" };

} // namespace

void HTTPRequest::_bind_methods() {
	ClassDB::bind_method(D_METHOD("cancel_request"), &HTTPRequest::cancel_request);
	ADD_SIGNAL(MethodInfo("request_completed", PropertyInfo(Variant::INT, "result"), PropertyInfo(Variant::INT, "response_code"),
			PropertyInfo(Variant::PACKED_STRING_ARRAY, "headers"), PropertyInfo(Variant::PACKED_BYTE_ARRAY, "body")));
}

HTTPRequest::~HTTPRequest() {
	if (job)
		job->is_cancelled = true;
}

void HTTPRequest::_notification(int what) {
	if (what == NOTIFICATION_EXIT_TREE)
		cancel_request();
}

Error HTTPRequest::request(const String &url, const PackedStringArray &custom_headers, HTTPClient::Method method, const String &request_data) {
	ERR_FAIL_COND_V_MSG(!is_inside_tree(), ERR_UNCONFIGURED, "HTTPRequest must be in the tree to make requests.");
	ERR_FAIL_COND_V_MSG(job, ERR_BUSY, "HTTPRequest is processing a request. Wait for completion or cancel it before attempting a new one.");
	ERR_FAIL_INDEX_V(int(method), int(std::size(kMethods)), ERR_INVALID_PARAMETER);
	if (!url.begins_with("http://") && !url.begins_with("https://"))
		return ERR_INVALID_PARAMETER;

	job = std::make_shared<HttpJob>();
	job->url = to_std(url);
	job->method = kMethods[method];
	job->body = to_std(request_data);
	for (int64_t i = 0; i < custom_headers.size(); i++)
		job->headers.push_back(to_std(custom_headers[i]));
	job->timeout_s = timeout_s;
	job->max_redirects = max_redirects;
	job->body_limit = body_limit;
	job->frame = Engine::get_singleton()->get_process_frames();
	HttpWorker::get().add(job);
	get_tree()->connect("process_frame", callable_mp(this, &HTTPRequest::_deliver));
	return OK;
}

void HTTPRequest::cancel_request() {
	if (!job)
		return;
	job->is_cancelled = true;
	job = nullptr;
	HttpWorker::get().wake();
	get_tree()->disconnect("process_frame", callable_mp(this, &HTTPRequest::_deliver));
}

HTTPClient::Status HTTPRequest::get_http_client_status() const {
	return job ? HTTPClient::STATUS_REQUESTING : HTTPClient::STATUS_DISCONNECTED;
}

void HTTPRequest::_deliver() {
	if (!job || !job->is_done || job->frame == Engine::get_singleton()->get_process_frames())
		return;
	std::shared_ptr<HttpJob> done = job;
	cancel_request(); // idle again before anybody hears of it: a handler may start the next request
	PackedStringArray headers;
	for (const std::string &header : done->answer_headers)
		headers.append(from_std(header));
	PackedByteArray body;
	body.resize(int64_t(done->answer.size()));
	if (!done->answer.empty())
		memcpy(body.ptrw(), done->answer.data(), done->answer.size());
	emit_signal("request_completed", done->result, int64_t(done->code), headers, body);
}

} // namespace godot
