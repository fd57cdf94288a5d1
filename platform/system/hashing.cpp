#include <godot_cpp/classes/crypto.hpp>
#include <godot_cpp/classes/hashing_context.hpp>

#include <godot_cpp/core/error_macros.hpp>

#include <array>
#include <bit>
#include <cerrno>
#include <cmath>
#include <cstring>

#include <sys/random.h>

namespace godot {

ENGINE_CLASS_IMPL(Crypto)
ENGINE_CLASS_IMPL(HashingContext)

PackedByteArray Crypto::generate_random_bytes(int32_t size) {
	PackedByteArray bytes;
	ERR_FAIL_COND_V(size < 0, bytes);
	bytes.resize(size);
	uint8_t *to = size > 0 ? bytes.ptrw() : nullptr;
	for (int32_t done = 0; done < size;) {
		ssize_t n = getrandom(to + done, size_t(size - done), 0);
		ERR_FAIL_COND_V_MSG(n < 0 && errno != EINTR, PackedByteArray(), "The system gives no random bytes.");
		done += n > 0 ? int32_t(n) : 0;
	}
	return bytes;
}

namespace {

constexpr uint32_t kMd5Start[4] = { 0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476 };
constexpr int kMd5Turns[4][4] = { { 7, 12, 17, 22 }, { 5, 9, 14, 20 }, { 4, 11, 16, 23 }, { 6, 10, 15, 21 } };

void md5_mix(uint32_t *state, const uint8_t *block) {
	static const auto sines = [] {
		std::array<uint32_t, 64> table;
		for (int i = 0; i < 64; i++)
			table[size_t(i)] = uint32_t(int64_t(std::floor(std::fabs(std::sin(double(i + 1))) * 4294967296.0)));
		return table;
	}();
	uint32_t words[16];
	memcpy(words, block, 64); // little endian, as this machine
	uint32_t a = state[0], b = state[1], c = state[2], d = state[3];
	for (int i = 0; i < 64; i++) {
		int round = i / 16;
		uint32_t f = round == 0 ? (b & c) | (~b & d) : round == 1 ? (d & b) | (~d & c) : round == 2 ? b ^ c ^ d : c ^ (b | ~d);
		int word = round == 0 ? i : round == 1 ? (5 * i + 1) % 16 : round == 2 ? (3 * i + 5) % 16 : (7 * i) % 16;
		uint32_t sum = a + f + sines[size_t(i)] + words[word];
		a = d;
		d = c;
		c = b;
		b += std::rotl(sum, kMd5Turns[round][i % 4]);
	}
	state[0] += a;
	state[1] += b;
	state[2] += c;
	state[3] += d;
}

constexpr uint32_t kSha256Start[8] = { 0x6a09e667, 0xbb67ae85, 0x3c6ef372, 0xa54ff53a, 0x510e527f, 0x9b05688c, 0x1f83d9ab, 0x5be0cd19 };
constexpr uint32_t kSha256Keys[64] = {
	0x428a2f98, 0x71374491, 0xb5c0fbcf, 0xe9b5dba5, 0x3956c25b, 0x59f111f1, 0x923f82a4, 0xab1c5ed5,
	0xd807aa98, 0x12835b01, 0x243185be, 0x550c7dc3, 0x72be5d74, 0x80deb1fe, 0x9bdc06a7, 0xc19bf174,
	0xe49b69c1, 0xefbe4786, 0x0fc19dc6, 0x240ca1cc, 0x2de92c6f, 0x4a7484aa, 0x5cb0a9dc, 0x76f988da,
	0x983e5152, 0xa831c66d, 0xb00327c8, 0xbf597fc7, 0xc6e00bf3, 0xd5a79147, 0x06ca6351, 0x14292967,
	0x27b70a85, 0x2e1b2138, 0x4d2c6dfc, 0x53380d13, 0x650a7354, 0x766a0abb, 0x81c2c92e, 0x92722c85,
	0xa2bfe8a1, 0xa81a664b, 0xc24b8b70, 0xc76c51a3, 0xd192e819, 0xd6990624, 0xf40e3585, 0x106aa070,
	0x19a4c116, 0x1e376c08, 0x2748774c, 0x34b0bcb5, 0x391c0cb3, 0x4ed8aa4a, 0x5b9cca4f, 0x682e6ff3,
	0x748f82ee, 0x78a5636f, 0x84c87814, 0x8cc70208, 0x90befffa, 0xa4506ceb, 0xbef9a3f7, 0xc67178f2,
};

void sha256_mix(uint32_t *state, const uint8_t *block) {
	uint32_t w[64];
	for (int i = 0; i < 16; i++)
		w[i] = uint32_t(block[i * 4]) << 24 | uint32_t(block[i * 4 + 1]) << 16 | uint32_t(block[i * 4 + 2]) << 8 | block[i * 4 + 3];
	for (int i = 16; i < 64; i++) {
		uint32_t a = w[i - 15], b = w[i - 2];
		w[i] = w[i - 16] + (std::rotr(a, 7) ^ std::rotr(a, 18) ^ (a >> 3)) + w[i - 7] + (std::rotr(b, 17) ^ std::rotr(b, 19) ^ (b >> 10));
	}
	uint32_t s[8];
	memcpy(s, state, sizeof(s));
	for (int i = 0; i < 64; i++) {
		uint32_t sum = s[7] + (std::rotr(s[4], 6) ^ std::rotr(s[4], 11) ^ std::rotr(s[4], 25)) + ((s[4] & s[5]) ^ (~s[4] & s[6])) + kSha256Keys[i] + w[i];
		uint32_t more = (std::rotr(s[0], 2) ^ std::rotr(s[0], 13) ^ std::rotr(s[0], 22)) + ((s[0] & s[1]) ^ (s[0] & s[2]) ^ (s[1] & s[2]));
		memmove(s + 1, s, 7 * sizeof(uint32_t));
		s[4] += sum;
		s[0] = sum + more;
	}
	for (int i = 0; i < 8; i++)
		state[i] += s[i];
}

} // namespace

Error HashingContext::start(HashType as) {
	ERR_FAIL_COND_V_MSG(started, ERR_ALREADY_IN_USE, "HashingContext has been started already.");
	ERR_FAIL_COND_V_MSG(as != HASH_MD5 && as != HASH_SHA256, ERR_UNAVAILABLE, "Only MD5 and SHA-256 are at hand.");
	type = as;
	if (type == HASH_MD5)
		memcpy(state, kMd5Start, sizeof(kMd5Start));
	else
		memcpy(state, kSha256Start, sizeof(kSha256Start));
	length = 0;
	started = true;
	return OK;
}

void HashingContext::mix(const uint8_t *from) {
	if (type == HASH_MD5)
		md5_mix(state, from);
	else
		sha256_mix(state, from);
}

void HashingContext::add(const uint8_t *bytes, size_t count) {
	while (count > 0) {
		size_t held = length % 64;
		size_t taken = MIN(count, 64 - held);
		memcpy(block + held, bytes, taken);
		length += taken;
		bytes += taken;
		count -= taken;
		if (length % 64 == 0)
			mix(block);
	}
}

Error HashingContext::update(const PackedByteArray &chunk) {
	ERR_FAIL_COND_V_MSG(!started, ERR_UNCONFIGURED, "HashingContext has not been started.");
	ERR_FAIL_COND_V(chunk.size() == 0, FAILED);
	add(chunk.ptr(), size_t(chunk.size()));
	return OK;
}

PackedByteArray HashingContext::finish() {
	PackedByteArray digest;
	ERR_FAIL_COND_V_MSG(!started, digest, "HashingContext has not been started.");
	started = false;

	uint64_t bits = length * 8;
	uint8_t end[72] = { 0x80 };
	size_t filling = (length % 64 < 56 ? 56 : 120) - length % 64;
	for (size_t i = 0; i < 8; i++)
		end[filling + i] = uint8_t(bits >> (type == HASH_MD5 ? i * 8 : 56 - i * 8));
	add(end, filling + 8);

	size_t size = type == HASH_MD5 ? 16 : 32;
	digest.resize(int64_t(size));
	uint8_t *to = digest.ptrw();
	for (size_t i = 0; i < size; i++)
		to[i] = uint8_t(state[i / 4] >> (type == HASH_MD5 ? i % 4 * 8 : 24 - i % 4 * 8));
	return digest;
}

} // namespace godot
