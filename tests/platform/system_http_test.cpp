// Web requests against a server of the test's own.

#include "support/fixture.h"
#include "support/web_server.h"

#include <godot_cpp/classes/http_request.hpp>
#include <godot_cpp/variant/callable_method_pointer.hpp>

#include <chrono>
#include <thread>

namespace godot {

namespace {

class TestAsker : public HTTPRequest {
	GDCLASS(TestAsker, HTTPRequest)

protected:
	static void _bind_methods() {}

public:
	int answers = 0, result = -1, code = -1;
	std::string body;
	String again; // requested from within the answer

	TestAsker() { connect("request_completed", callable_mp(this, &TestAsker::take)); }
	void take(int p_result, int p_code, const PackedStringArray &, const PackedByteArray &p_body) {
		answers++;
		result = p_result;
		code = p_code;
		body = text(p_body.get_string_from_utf8());
		String next = again;
		again = String();
		if (!next.is_empty()) {
			EXPECT_EQ(request(next), OK);
		}
	}
};

WebServer::Answer answer(const WebServer::Request &request) {
	const std::string &path = request.path;
	if (path == "/echo")
		return { 200, request.method + " " + request.body, "", 0, false };
	if (path == "/broken")
		return { 500, "oops", "", 0, false };
	if (path == "/slow")
		return { 200, "late", "", 0.3, false };
	if (path == "/silent")
		return { 200, "", "", 0, true };
	if (path == "/there")
		return { 302, "", "Location: /echo\r\n", 0, false };
	if (path == "/round")
		return { 302, "", "Location: /round\r\n", 0, false };
	if (path == "/file")
		return { 302, "", "Location: file:///etc/passwd\r\n", 0, false };
	if (path == "/big")
		return { 200, std::string(100000, 'x'), "", 0, false };
	return { 404, "", "", 0, false };
}

struct Http : KestovaTest {
	WebServer server{ answer };
	TestAsker *asker = nullptr;

	void SetUp() override {
		KestovaTest::SetUp();
		asker = add(memnew(TestAsker));
	}
	String at(const char *path) { return String((server.address() + path).c_str()); }
	void wait(int answers = 1) {
		for (int i = 0; i < 2000 && asker->answers < answers; i++) {
			frame();
			std::this_thread::sleep_for(std::chrono::milliseconds(5));
		}
	}
};

TEST_F(Http, AnswersAndFailures) {
	const struct {
		const char *path;
		int result, code;
		const char *body;
	} kCases[] = {
		{ "/echo", HTTPRequest::RESULT_SUCCESS, 200, "GET " },
		{ "/broken", HTTPRequest::RESULT_SUCCESS, 500, "oops" },
		{ "/there", HTTPRequest::RESULT_SUCCESS, 200, "GET " },
		{ "/slow", HTTPRequest::RESULT_TIMEOUT, 0, "" },
		{ "/silent", HTTPRequest::RESULT_NO_RESPONSE, 0, "" },
		{ "/round", HTTPRequest::RESULT_REDIRECT_LIMIT_REACHED, 0, "" },
		{ "/file", HTTPRequest::RESULT_REQUEST_FAILED, 0, "" },
		{ "/big", HTTPRequest::RESULT_BODY_SIZE_LIMIT_EXCEEDED, 0, "" },
	};
	asker->set_body_size_limit(50000);
	int answers = 0;
	for (const auto &c : kCases) {
		asker->set_timeout(std::string(c.path) == "/slow" ? 0.1 : 20);
		ASSERT_EQ(asker->request(at(c.path)), OK);
		wait(++answers);
		EXPECT_EQ(asker->answers, answers) << c.path;
		EXPECT_EQ(asker->result, c.result) << c.path;
		EXPECT_EQ(asker->code, c.code) << c.path;
		EXPECT_EQ(asker->body, c.body) << c.path;
	}
	ASSERT_EQ(asker->request("http://127.0.0.1:1/"), OK);
	wait(++answers);
	EXPECT_EQ(asker->result, HTTPRequest::RESULT_CANT_CONNECT);
	EXPECT_NE(asker->request("file:///etc/passwd"), OK);
}

TEST_F(Http, PostsItsBodyAndHeaders) {
	PackedStringArray headers;
	headers.append("Content-Type: application/json");
	ASSERT_EQ(asker->request(at("/echo"), headers, HTTPClient::METHOD_POST, String::utf8("{\"قمح\":1}")), OK);
	wait();
	EXPECT_EQ(asker->body, "POST {\"قمح\":1}");
	EXPECT_NE(server.requests()[0].headers.find("Content-Type: application/json"), std::string::npos);
}

TEST_F(Http, OneAtATimeAndNeverInTheSameFrame) {
	ASSERT_EQ(asker->request(at("/echo")), OK);
	EXPECT_NE(asker->get_http_client_status(), HTTPClient::STATUS_DISCONNECTED);
	expect_error("is processing a request");
	EXPECT_EQ(asker->request(at("/broken")), ERR_BUSY);
	std::this_thread::sleep_for(std::chrono::milliseconds(200));
	EXPECT_EQ(asker->answers, 0); // nothing comes between frames
	asker->again = at("/broken"); // idle again when the answer is announced
	tree->set_pause(true); // the answer comes all the same
	wait(2);
	tree->set_pause(false);
	EXPECT_EQ(asker->answers, 2);
	EXPECT_EQ(asker->code, 500);
	EXPECT_EQ(asker->get_http_client_status(), HTTPClient::STATUS_DISCONNECTED);
}

TEST_F(Http, NobodyHearsOfACancelledOne) {
	ASSERT_EQ(asker->request(at("/slow")), OK);
	root->remove_child(asker);
	EXPECT_EQ(asker->get_http_client_status(), HTTPClient::STATUS_DISCONNECTED);
	expect_error("must be in the tree");
	EXPECT_EQ(asker->request(at("/echo")), ERR_UNCONFIGURED);
	root->add_child(asker);
	ASSERT_EQ(asker->request(at("/echo")), OK);
	wait();
	EXPECT_EQ(asker->answers, 1);
	ASSERT_EQ(asker->request(at("/slow")), OK);
	memdelete(asker); // with its request under way
	step(0.1);
}

} // namespace

} // namespace godot
