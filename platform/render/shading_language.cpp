#include "render/shading_language.h"

#include "render/frame_block.h"
#include "render/shading_glsl.h"
#include "render/shading_words.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <cstring>
#include <map>
#include <set>

namespace godot::shading {

namespace {

struct Token {
	enum What { WORD, NUMBER, SIGN, DIRECTIVE, END } what = END;
	std::string text;
	int line = 0;
	bool is(const char *t) const { return (what == WORD || what == SIGN) && text == t; }
};

bool starts_word(char c) { return std::isalpha(static_cast<unsigned char>(c)) || c == '_'; }
bool in_word(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

std::vector<Token> split(const std::string &code, std::vector<Fault> &faults) {
	std::vector<Token> tokens;
	int line = 1;
	size_t i = 0;
	const auto skip_to = [&](size_t end) {
		for (; i < end && i < code.size(); i++)
			line += code[i] == '\n';
	};
	while (i < code.size()) {
		const char c = code[i], next = i + 1 < code.size() ? code[i + 1] : '\0';
		size_t end = i + 1;
		if (std::isspace(static_cast<unsigned char>(c))) {
			skip_to(end);
		} else if (c == '/' && next == '/') {
			skip_to(code.find('\n', i));
		} else if (c == '/' && next == '*') {
			end = code.find("*/", i + 2);
			if (end == std::string::npos)
				faults.push_back({ line, "a comment that never ends" });
			skip_to(end == std::string::npos ? end : end + 2);
		} else if (c == '#') {
			end = std::min(code.find('\n', i), code.size());
			while (end < code.size() && code[end - 1] == '\\')
				end = std::min(code.find('\n', end + 1), code.size());
			std::string text = code.substr(i, end - i);
			const size_t path_end = text.rfind('"'); // "res://…" is no comment
			text = text.substr(0, text.find("//", path_end == std::string::npos ? 0 : path_end));
			tokens.push_back({ Token::DIRECTIVE, text, line });
			skip_to(end);
		} else if (starts_word(c)) {
			while (end < code.size() && in_word(code[end]))
				end++;
			tokens.push_back({ Token::WORD, code.substr(i, end - i), line });
			i = end;
		} else if (std::isdigit(static_cast<unsigned char>(c)) || (c == '.' && std::isdigit(static_cast<unsigned char>(next)))) {
			while (end < code.size() && (in_word(code[end]) || code[end] == '.' || ((code[end] == '+' || code[end] == '-') && (code[end - 1] == 'e' || code[end - 1] == 'E') && next != 'x')))
				end++;
			tokens.push_back({ Token::NUMBER, code.substr(i, end - i), line });
			i = end;
		} else {
			for (const char *sign : { "<<=", ">>=", "==", "!=", "<=", ">=", "&&", "||", "++", "--", "+=", "-=", "*=", "/=", "%=", "&=", "|=", "^=", "<<", ">>" }) {
				if (code.compare(i, std::strlen(sign), sign) == 0) {
					end = i + std::strlen(sign);
					break;
				}
			}
			if (!std::strchr("{}()[];:,.=+-*/%&|^!~<>?", c))
				faults.push_back({ line, std::string("unexpected character \"") + c + "\"" });
			tokens.push_back({ Token::SIGN, code.substr(i, end - i), line });
			i = end;
		}
	}
	tokens.push_back({ Token::END, "the end of the file", line });
	return tokens;
}

// One declaration at the top of the file.
struct Item {
	enum What { FUNCTION, VARYING, OTHER } what = OTHER;
	std::string name;
	size_t first = 0, end = 0; // its tokens
	std::string form; // of a varying: "flat " or nothing
	std::set<std::string> words;
};

class Translator {
public:
	Translator(const std::string &code, ReadFile p_read_file) :
			read_text(p_read_file), tokens(split(code, shader.faults)) {}

	Shader run() {
		if (shader.faults.empty())
			read_file();
		if (shader.faults.empty())
			write();
		return std::move(shader);
	}

private:
	Shader shader;
	const ReadFile read_text;
	int includes = 0;
	std::vector<Token> tokens;
	size_t at = 0;
	std::vector<Item> items;
	std::set<std::string> modes;
	std::map<std::string, Uniform> uniforms;
	std::map<std::string, std::string> uniform_types;

	const Token &now() const { return tokens[at]; }
	bool failed() const { return !shader.faults.empty(); }

	void fail(const std::string &reason, int line = 0) {
		if (!failed())
			shader.faults.push_back({ line ? line : now().line, reason });
	}

	bool accept(const char *text) {
		if (!now().is(text))
			return false;
		at++;
		return true;
	}

	void expect(const char *text) {
		if (!accept(text))
			fail(std::string("expected \"") + text + "\" before \"" + now().text + "\"");
	}

	std::string word(const char *what) {
		if (now().what != Token::WORD) {
			fail(std::string("expected ") + what + " before \"" + now().text + "\"");
			return "";
		}
		return tokens[at++].text;
	}

	bool is_canvas() const { return shader.kind == Kind::CANVAS_ITEM; }

	const BuiltIn *built_in(const std::string &name) const {
		const auto look = [&](const auto &table) -> const BuiltIn * {
			for (const BuiltIn &b : table)
				if (name == b.name)
					return &b;
			return nullptr;
		};
		return is_canvas() ? look(kCanvas) : look(kSpatial);
	}

	void refuse_built_in(const std::string &name, int line) {
		const auto has = [&](const char *list) { return std::strstr(list, (" " + name + " ").c_str()) != nullptr; };
		if (built_in(name) || has(kOtherEverywhere) || has(is_canvas() ? kOtherCanvas : kOtherSpatial))
			fail("\"" + name + "\" is a built-in: no constant, uniform or varying can have its name", line);
	}

	// --- the top of the file ---

	void read_file() {
		if (!accept("shader_type"))
			return fail("a shader begins with \"shader_type\"");
		const std::string type = word("a shader type");
		if (type != "spatial" && type != "canvas_item")
			return fail("shader type \"" + type + "\" isn't known", tokens[at - 1].line);
		shader.kind = type == "spatial" ? Kind::SPATIAL : Kind::CANVAS_ITEM;
		expect(";");
		while (!failed() && now().what != Token::END) {
			if (now().what == Token::DIRECTIVE)
				read_directive();
			else if (accept("render_mode"))
				read_modes();
			else if (accept("group_uniforms"))
				skip_statement();
			else if (now().is("uniform") || now().is("global") || now().is("instance"))
				read_uniform();
			else if (accept("varying"))
				read_varying();
			else if (now().is("const") || now().is("struct"))
				read_other();
			else
				read_function();
		}
	}

	void skip_statement() {
		while (now().what != Token::END && !accept(";"))
			at++;
	}

	void read_directive() {
		if (now().text.compare(0, 8, "#include") == 0)
			return include();
		Item item;
		item.first = at;
		item.end = ++at;
		items.push_back(item);
	}

	// The file's text replaces the line, and keeps its number.
	void include() {
		const std::string line = now().text;
		const size_t begin = line.find('"') + 1, end = line.rfind('"');
		const std::string path = begin && end > begin ? line.substr(begin, end - begin) : "";
		std::string text;
		if (++includes > 64)
			return fail("\"" + path + "\" includes itself");
		if (!read_text || !read_text(path, text))
			return fail("\"" + path + "\" can't be included: there is no such file");
		std::vector<Token> inner = split(text, shader.faults);
		inner.pop_back();
		for (Token &token : inner)
			token.line = now().line;
		tokens.erase(tokens.begin() + static_cast<std::ptrdiff_t>(at));
		tokens.insert(tokens.begin() + static_cast<std::ptrdiff_t>(at), inner.begin(), inner.end());
	}

	void read_modes() {
		do {
			const std::string name = word("a render mode");
			const auto found = std::find_if(std::begin(kModes), std::end(kModes), [&](const Mode &m) { return m.kind == shader.kind && name == m.name; });
			if (found == std::end(kModes))
				return fail("render mode \"" + name + "\" isn't known", tokens[at - 1].line);
			if (found->apply)
				found->apply(shader);
			modes.insert(name);
		} while (accept(","));
		expect(";");
	}

	int read_count() { // of an array
		if (!accept("["))
			return 0;
		const int count = std::atoi(now().text.c_str());
		if (now().what != Token::NUMBER || count < 1)
			fail("expected the length of the array");
		at++;
		expect("]");
		return count;
	}

	void read_uniform() {
		Uniform u;
		if (now().is("instance"))
			return fail("instance uniforms aren't supported");
		u.global = accept("global");
		expect("uniform");
		while (accept("lowp") || accept("mediump") || accept("highp")) {
		}
		const int line = now().line;
		const std::string type_name = word("a type");
		const auto type = std::find_if(std::begin(kUniformTypes), std::end(kUniformTypes), [&](const UniformType &t) { return type_name == t.name; });
		if (type == std::end(kUniformTypes))
			return fail("no uniform can have the type \"" + type_name + "\"", line);
		u.type = type->type;
		u.parts = type->parts;
		u.repeat = !is_canvas();
		u.count = read_count();
		u.name = word("a name");
		refuse_built_in(u.name, line);
		if (!u.count)
			u.count = read_count();
		if (accept(":"))
			read_hints(u);
		const size_t size = static_cast<size_t>(u.type == Type::MATRIX ? u.parts * u.parts : u.parts);
		if (accept("=")) {
			u.value = read_sum();
			if (u.type == Type::MATRIX && u.value.size() == 1) { // the diagonal
				std::vector<float> full(size, 0.0f);
				for (int i = 0; i < u.parts; i++)
					full[static_cast<size_t>(i * (u.parts + 1))] = u.value[0];
				u.value = full;
			}
			if (!failed() && (u.value.size() != size || u.count))
				fail("the default of \"" + u.name + "\" doesn't fit its type", line);
		}
		u.value.resize(size * static_cast<size_t>(std::max(u.count, 1)), 0.0f);
		expect(";");
		if (uniforms.count(u.name))
			fail("\"" + u.name + "\" is declared twice", line);
		uniform_types[u.name] = type_name;
		uniforms[u.name] = u;
		shader.uniforms.push_back(u);
	}

	void read_hints(Uniform &u) {
		do {
			const std::string name = word("a hint");
			const auto found = std::find_if(std::begin(kHints), std::end(kHints), [&](const Hint &h) { return name == h.name; });
			if (found == std::end(kHints))
				return fail("hint \"" + name + "\" isn't known", tokens[at - 1].line);
			if (found->apply)
				found->apply(u);
			std::string values;
			if (accept("("))
				for (; now().what != Token::END && !accept(")"); at++)
					values += now().text;
			u.is_switch |= values == "0.0,1.0,1.0"; // from 0 to 1 by steps of 1
		} while (accept(","));
	}

	// Defaults are constant expressions: numbers, constructors, + - * /.
	using Value = std::vector<float>;

	Value join(const Value &a, const Value &b, char sign) {
		if (a.size() != b.size() && a.size() != 1 && b.size() != 1) {
			fail("the two sides of \"" + std::string(1, sign) + "\" don't fit");
			return a;
		}
		Value all(std::max(a.size(), b.size()));
		for (size_t i = 0; i < all.size(); i++) {
			const float x = a[a.size() == 1 ? 0 : i], y = b[b.size() == 1 ? 0 : i];
			all[i] = sign == '+' ? x + y : sign == '-' ? x - y : sign == '*' ? x * y : x / y;
		}
		return all;
	}

	Value read_sum() {
		Value value = read_product();
		while (!failed() && (now().is("+") || now().is("-"))) {
			const char sign = tokens[at++].text[0];
			value = join(value, read_product(), sign);
		}
		return value;
	}

	Value read_product() {
		Value value = read_value();
		while (!failed() && (now().is("*") || now().is("/"))) {
			const char sign = tokens[at++].text[0];
			value = join(value, read_value(), sign);
		}
		return value;
	}

	Value read_value() {
		if (failed())
			return { 0.0f };
		if (accept("-"))
			return join({ 0.0f }, read_value(), '-');
		if (accept("(")) {
			const Value inner = read_sum();
			expect(")");
			return inner;
		}
		if (now().what == Token::NUMBER)
			return { std::strtof(tokens[at++].text.c_str(), nullptr) };
		if (accept("true"))
			return { 1.0f };
		if (accept("false"))
			return { 0.0f };
		const std::string name = word("a constant value");
		const auto type = std::find_if(std::begin(kUniformTypes), std::end(kUniformTypes), [&](const UniformType &t) { return name == t.name; });
		if (type == std::end(kUniformTypes) || type->type == Type::SAMPLER) {
			fail("the default has to be a constant value, not \"" + name + "\"");
			return { 0.0f };
		}
		expect("(");
		Value parts;
		do {
			const Value part = read_sum();
			parts.insert(parts.end(), part.begin(), part.end());
		} while (!failed() && accept(","));
		expect(")");
		if (parts.size() == 1 && type->type != Type::MATRIX)
			parts.resize(static_cast<size_t>(type->parts), parts[0]);
		return parts;
	}

	void read_varying() {
		Item item;
		item.what = Item::VARYING;
		if (accept("flat"))
			item.form = "flat ";
		else
			accept("smooth");
		item.first = at;
		while (accept("lowp") || accept("mediump") || accept("highp")) {
		}
		word("a type");
		read_count();
		item.name = word("a name");
		refuse_built_in(item.name, tokens[at - 1].line);
		read_count();
		expect(";");
		item.end = at;
		items.push_back(item);
	}

	// A constant or a structure: to the semicolon that closes it.
	void read_other() {
		Item item;
		item.first = at;
		for (int depth = 0; now().what != Token::END; at++) {
			depth += (now().is("{") || now().is("(")) - (now().is("}") || now().is(")"));
			if (depth == 0 && now().is(";"))
				break;
			if (depth == 0 && now().what == Token::WORD && (tokens[at + 1].is("=") || tokens[at + 1].is("[")))
				refuse_built_in(now().text, now().line);
		}
		expect(";");
		item.end = at;
		items.push_back(item);
	}

	void read_function() {
		Item item;
		item.what = Item::FUNCTION;
		item.first = at;
		word("a declaration");
		read_count();
		item.name = word("a name");
		if (!failed() && !now().is("("))
			return fail("\"" + item.name + "\" has to be a uniform, a varying, a constant or a function");
		const int line = now().line;
		while (now().what != Token::END && !now().is("{") && !now().is(";"))
			at++;
		if (now().is(";"))
			return fail("function \"" + item.name + "\" has no body", line);
		int depth = 0;
		do {
			depth += now().is("{") - now().is("}");
			if (now().what == Token::WORD && !(at && tokens[at - 1].is(".")))
				item.words.insert(now().text);
			if (now().what == Token::END)
				return fail("function \"" + item.name + "\" never ends: a \"}\" is missing", line);
			at++;
		} while (depth > 0);
		item.end = at;
		for (const Item &other : items)
			if (other.what == Item::FUNCTION && other.name == item.name && is_stage(item.name))
				fail("\"" + item.name + "\" is declared twice", line);
		if (!failed())
			check_words(item);
		items.push_back(item);
	}

	static int stage_of(const std::string &function) {
		return function == "vertex" ? VERTEX : function == "fragment" ? FRAGMENT : function == "light" ? LIGHT : 0;
	}
	static bool is_stage(const std::string &function) { return stage_of(function) != 0; }

	void check_words(const Item &function) {
		const int stage = stage_of(function.name);
		for (size_t i = function.first; i < function.end; i++) {
			const BuiltIn *b = tokens[i].what == Token::WORD && !tokens[i - 1].is(".") ? built_in(tokens[i].text) : nullptr;
			if (b && !(b->stages & stage))
				return fail("\"" + tokens[i].text + "\" can't be used in \"" + function.name + "\"", tokens[i].line);
		}
	}

	// --- writing ---

	// All words that these functions use, directly or through others.
	std::set<std::string> reach(std::initializer_list<const char *> roots) const {
		std::set<std::string> words, functions;
		std::vector<std::string> open(roots.begin(), roots.end());
		while (!open.empty()) {
			const std::string name = open.back();
			open.pop_back();
			if (!functions.insert(name).second)
				continue;
			for (const Item &item : items) {
				if (item.what != Item::FUNCTION || item.name != name)
					continue;
				words.insert(name);
				for (const std::string &word : item.words) {
					words.insert(word);
					open.push_back(word);
				}
			}
		}
		return words;
	}

	std::string rename(const std::string &name) const {
		if (name == "TIME")
			return "_misc.x";
		if (name == "smoothstep")
			return "_smoothstep";
		if (is_stage(name) || built_in(name) || std::strstr(kSame, (" " + name + " ").c_str()))
			return name;
		return "m_" + name;
	}

	std::string rename_all(const std::string &text) const { // of a directive, whose blanks matter
		std::string out;
		for (size_t i = 0, word = 0; i < text.size(); word++) {
			size_t end = i;
			while (end < text.size() && !starts_word(text[end]))
				end++;
			out += text.substr(i, end - i);
			const bool member = end > 0 && text[end - 1] == '.';
			for (i = end; i < text.size() && in_word(text[i]);)
				i++;
			const std::string name = text.substr(end, i - end);
			out += word == 0 || member || name.empty() || name == "defined" ? name : rename(name);
		}
		return out;
	}

	std::string copy(size_t first, size_t end) const {
		if (tokens[first].is("struct"))
			return copy_structure(first, end);
		int line = tokens[first].line;
		std::string out = "#line " + std::to_string(line) + "\n";
		int depth = 0;
		std::vector<int> closes; // where a colour texture's read ends
		for (size_t i = first; i < end; i++) {
			const Token &t = tokens[i];
			if (t.what == Token::DIRECTIVE) {
				out += "\n#line " + std::to_string(t.line) + "\n" + rename_all(t.text) + "\n";
				line = t.line + 1 + static_cast<int>(std::count(t.text.begin(), t.text.end(), '\n'));
				out += "#line " + std::to_string(line) + "\n";
				continue;
			}
			for (; line < t.line; line++)
				out += '\n';
			if (t.what == Token::WORD && !(i && tokens[i - 1].is("."))) {
				if ((t.text == "texture" || t.text == "textureLod") && i + 2 < end && tokens[i + 1].is("(")) {
					const auto u = uniforms.find(tokens[i + 2].text);
					if (u != uniforms.end() && u->second.source_color) {
						out += "_texel(";
						closes.push_back(depth);
					}
				}
				out += rename(t.text);
			} else {
				out += t.text;
			}
			out += ' ';
			depth += t.is("(") - t.is(")");
			if (t.is(")") && !closes.empty() && closes.back() == depth) {
				out += ") ";
				closes.pop_back();
			}
		}
		return out + "\n";
	}

	// Members keep their names, as they do after a dot: only the structure's own and those of other structures change.
	std::string copy_structure(size_t first, size_t end) const {
		std::string out = "#line " + std::to_string(tokens[first].line) + "\n";
		for (size_t i = first; i < end; i++) {
			bool is_structure = false;
			for (const Item &item : items)
				is_structure |= tokens[item.first].is("struct") && tokens[item.first + 1].text == tokens[i].text;
			out += (is_structure ? rename(tokens[i].text) : tokens[i].text) + ' ';
		}
		return out + "\n";
	}

	// Uniforms, constants, structures, varyings and the functions that `words` lead to, in their order.
	std::string copy_items(const std::set<std::string> &words, const char *varying, const std::set<std::string> &shared) const {
		std::string out;
		for (const Uniform &u : shader.uniforms)
			out += "uniform " + uniform_types.at(u.name) + " m_" + u.name + (u.count ? "[" + std::to_string(u.count) + "]" : "") + ";\n";
		for (const Item &item : items) {
			if (item.what == Item::VARYING && (words.count(item.name) || shared.count(item.name))) {
				const std::string text = copy(item.first, item.end);
				const size_t line_end = text.find('\n') + 1;
				// one that vertex() never writes is a plain variable between fragment() and light()
				out += text.substr(0, line_end) + (shared.count(item.name) ? item.form + varying + " " : "") + text.substr(line_end);
			} else if (item.what == Item::OTHER || (item.what == Item::FUNCTION && words.count(item.name))) {
				out += copy(item.first, item.end);
			}
		}
		return out;
	}

	std::string declare(const std::set<std::string> &words) const {
		std::string out;
		for (const std::string &word : words)
			if (const BuiltIn *b = built_in(word))
				out += std::string(b->type) + " " + b->name + ";\n";
		return out;
	}

	std::string fill(const std::set<std::string> &words, bool vertex) const {
		std::string out;
		for (const std::string &word : words) {
			const BuiltIn *b = built_in(word);
			if (b && (vertex ? b->at_vertex : b->at_fragment))
				out += std::string("\t") + b->name + " = " + (vertex ? b->at_vertex : b->at_fragment) + ";\n";
		}
		return out;
	}

	std::string helpers(const std::set<std::string> &words) const {
		return (words.count("smoothstep") ? std::string(kSmoothstep) : "") + kColorTexture;
	}

	void write() {
		const std::set<std::string> in_vertex = reach({ "vertex" }), in_fragment = reach({ "fragment", "light" });
		const bool cut = in_fragment.count("ALPHA_SCISSOR_THRESHOLD") || in_fragment.count("discard");
		shader.blended = is_canvas() || shader.blend != Blend::MIX || (in_fragment.count("ALPHA") && !in_fragment.count("ALPHA_SCISSOR_THRESHOLD"));
		std::set<std::string> shared; // varyings that pass from stage to stage
		for (const Item &item : items)
			if (item.what == Item::VARYING && in_vertex.count(item.name))
				shared.insert(item.name);
		if (is_canvas()) {
			shader.picture = { write_canvas_vertex(in_vertex, shared), write_canvas_fragment(in_fragment, shared) };
			return;
		}
		shader.picture.fragment = write_fragment(in_fragment, shared, false);
		shader.picture.vertex = write_vertex(in_vertex, shared, shader.picture.fragment);
		shader.depth.fragment = cut ? write_fragment(in_fragment, shared, true) : std::string(kHead) + "void main() {}\n";
		shader.depth.vertex = write_vertex(in_vertex, shared, shader.depth.fragment);
	}

	// What can pass between the two built-in parts; only what the fragment reads is sent.
	struct Link {
		const char *declaration, *name, *value;
		std::string guarded(const std::string &line) const { return name == kLinks[5].name ? "#if _SHADOWS\n" + line + "#endif\n" : line; }
	};
	static constexpr Link kLinks[] = {
		{ "vec3 _v_vertex", "_v_vertex", "_at" },
		{ "vec3 _v_normal", "_v_normal", "_normal" },
		{ "vec4 _v_color", "_v_color", "COLOR" },
		{ "vec2 _v_uv", "_v_uv", "UV" },
		{ "vec2 _v_uv2", "_v_uv2", "UV2" },
		{ "vec3 _v_shadow", "_v_shadow", "(_shadow * vec4(_at + _normal * _shadow_span.w, 1.0)).xyz" },
		{ "mat4 _v_model", "_v_model", "_model()" },
	};

	static bool reads(const std::string &code, const std::string &name) {
		for (size_t i = code.find(name); i != std::string::npos; i = code.find(name, i + 1))
			if (!in_word(code[i + name.size()]) && !(i && in_word(code[i - 1])))
				return true;
		return false;
	}

	std::string write_vertex(std::set<std::string> words, const std::set<std::string> &shared, const std::string &fragment) const {
		const auto sent = [&](const char *name) { return reads(fragment, name); };
		const bool normal = sent("_v_normal") || sent("_v_shadow");
		words.insert("VERTEX");
		if (normal)
			words.insert("NORMAL");
		for (const char *name : { "COLOR", "UV", "UV2" })
			if (sent(name[0] == 'C' ? "_v_color" : name[2] ? "_v_uv2" : "_v_uv"))
				words.insert(name);

		std::string out = std::string(kHead) + render::kFrameBlock + kSpatialVertex + helpers(words) + declare(words);
		for (const Link &link : kLinks)
			if (sent(link.name))
				out += link.guarded(std::string(link.name == kLinks[6].name ? "flat " : "") + "out " + link.declaration + ";\n");
		out += copy_items(words, "out", shared);
		out += "void main() {\n" + fill(words, true);

		const bool skip = modes.count("skip_vertex_transform");
		if (words.count("vertex"))
			out += "\tvertex();\n";
		if (skip)
			out += "\tvec3 _at = VERTEX;\n";
		else if (words.count("MODELVIEW_MATRIX"))
			out += "\tvec3 _at = (MODELVIEW_MATRIX * vec4(VERTEX, 1.0)).xyz;\n";
		else
			out += "\tvec4 _own = vec4(VERTEX, 1.0);\n\tvec3 _at = (_view * vec4(dot(_in_x, _own), dot(_in_y, _own), dot(_in_z, _own), 1.0)).xyz;\n";
		if (normal)
			out += skip ? "\tvec3 _normal = NORMAL;\n"
					: words.count("MODELVIEW_MATRIX") ? "\tvec3 _normal = normalize(_turn(mat3(MODELVIEW_MATRIX), NORMAL));\n"
													  : "\tvec3 _normal = normalize(mat3(_view) * _turn(mat3(_model()), NORMAL));\n";
		out += words.count("PROJECTION_MATRIX") ? "\tgl_Position = PROJECTION_MATRIX * vec4(_at, 1.0);\n" : "\tgl_Position = _projection * vec4(_at, 1.0);\n";
		out += "\tgl_Position.y = -gl_Position.y;\n"; // row 0 of every picture is its top
		for (const Link &link : kLinks)
			if (sent(link.name))
				out += link.guarded(std::string("\t") + link.name + " = " + link.value + ";\n");
		return out + "}\n";
	}

	std::string write_fragment(std::set<std::string> words, const std::set<std::string> &shared, bool depth_only) const {
		const bool lit = !shader.unshaded && !depth_only, shaded = lit && !modes.count("shadows_disabled");
		words.insert({ "ALBEDO", "ALPHA" });
		if (lit)
			words.insert({ "NORMAL", "VIEW", "VERTEX", "EMISSION", "ROUGHNESS", "METALLIC", "SPECULAR", "LIGHT", "LIGHT_COLOR",
					"LIGHT_IS_DIRECTIONAL", "ATTENUATION", "SPECULAR_AMOUNT", "DIFFUSE_LIGHT", "SPECULAR_LIGHT" });

		std::string body = "void main() {\n" + fill(words, false);
		if (words.count("NORMAL") && shader.cull == Cull::DISABLED)
			body += "\tif (!gl_FrontFacing)\n\t\tNORMAL = -NORMAL;\n";
		if (words.count("fragment"))
			body += "\tfragment();\n";
		if (words.count("ALPHA_SCISSOR_THRESHOLD"))
			body += "\tif (ALPHA < ALPHA_SCISSOR_THRESHOLD)\n\t\tdiscard;\n";
		std::string own;
		if (lit) {
			body += "#if _SRGB\n\tALBEDO = _linear(ALBEDO), EMISSION = _linear(EMISSION);\n#endif\n";
			own = (shaded ? std::string(kSunShade) : std::string()) + kLights;
			body += std::string("\t_add_lights(") + (shaded ? "_sun_shade()" : "1.0") + ");\n";
			if (!modes.count("ambient_light_disabled"))
				body += "\tDIFFUSE_LIGHT += _ambient.rgb;\n";
			if (modes.count("specular_disabled"))
				body += "\tSPECULAR_LIGHT = vec3(0.0);\n";
			body += kLitPixel;
		} else if (!depth_only) {
			body += "\t_out = vec4(bool(_SRGB) ? ALBEDO : _srgb(ALBEDO), ALPHA);\n";
		}
		body += "}\n";

		std::string out = std::string(kHead) + render::kFrameBlock + helpers(words) + (depth_only ? "" : kPicture);
		for (const Link &link : kLinks)
			if (reads(body + own, link.name) && !(shaded && link.name == kLinks[5].name))
				out += std::string(link.name == kLinks[6].name ? "flat " : "") + "in " + link.declaration + ";\n";
		out += declare(words) + own + copy_items(words, "in", shared);
		if (lit)
			out += words.count("light") ? kOwnLight : kPlainLight;
		return out + body;
	}

	std::string write_canvas_vertex(std::set<std::string> words, const std::set<std::string> &shared) const {
		words.insert({ "VERTEX", "UV", "COLOR" });
		return std::string(kHead) + render::kFrameBlock + kCanvasVertex + helpers(words) + "out vec2 _v_vertex;\nout vec2 _v_uv;\nout vec4 _v_color;\n"
				+ declare(words) + copy_items(words, "out", shared) + "void main() {\n" + fill(words, true) + (words.count("vertex") ? "\tvertex();\n" : "")
				+ "\t_v_vertex = VERTEX;\n\t_v_uv = UV;\n\t_v_color = COLOR;\n"
				+ (modes.count("skip_vertex_transform") ? "\tgl_Position = vec4(VERTEX, 0.0, 1.0);\n}\n" : "\tgl_Position = _canvas * vec4(VERTEX, 0.0, 1.0);\n}\n");
	}

	std::string write_canvas_fragment(std::set<std::string> words, const std::set<std::string> &shared) const {
		words.insert("COLOR");
		return std::string(kHead) + render::kFrameBlock + "uniform sampler2D TEXTURE;\nout vec4 _out;\nin vec2 _v_vertex;\nin vec2 _v_uv;\nin vec4 _v_color;\n"
				+ helpers(words) + declare(words) + copy_items(words, "in", shared) + "void main() {\n" + fill(words, false)
				+ (words.count("fragment") ? "\tfragment();\n" : "") + "\t_out = COLOR;\n}\n";
	}
};

} // namespace

Shader translate(const std::string &code, ReadFile read_file) {
	return Translator(code, read_file).run();
}

Fault explain(const std::string &log) {
	size_t at = log.find("error");
	if (at == std::string::npos)
		at = log.find("ERROR");
	if (at == std::string::npos)
		at = 0;
	const size_t from = log.rfind('\n', at) == std::string::npos ? 0 : log.rfind('\n', at) + 1;
	const std::string text = log.substr(from, log.find('\n', at) - from);
	Fault fault;
	// "0:12(3): error: …", "0(12) : error …" or "ERROR: 0:12: …": the line is the number after the file's
	const size_t file = text.find('0');
	if (file != std::string::npos && file + 1 < text.size() && std::strchr(":(", text[file + 1]))
		fault.line = std::atoi(text.c_str() + file + 2);
	size_t reason = text.find("error: ");
	reason = reason == std::string::npos ? 0 : reason + 7;
	for (size_t i = reason; i < text.size(); i++) {
		if (text.compare(i, 2, "m_") == 0 && !(i && in_word(text[i - 1])))
			i++; // our own prefix
		else
			fault.reason += text[i];
	}
	return fault;
}

} // namespace godot::shading
