// Settings of the whole client library. New requests start with copies of most of them. All are thread-safe.
//
//   HttpSettings::ConnectTimeout = engine::TimeSpan::FromSeconds(5);
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/date_time.h"
#include "net/io/file_system.h"
#include "net/io/frame_update_registry.h"
#include "net/io/library_logger.h"

namespace net {

class Proxy;
class CertificateVerifier;
class ClientCredentialsProvider;
class HttpRequest;

// A plain value that any thread may read or assign.
template <class T>
class Setting {
 public:
  constexpr explicit Setting(T initial) : _initial(initial), _value(initial) {}
  operator T() const { return _value; }
  void operator=(T value) { _value = value; }
  void Reset() { _value = _initial; }

 private:
  const T _initial;
  std::atomic<T> _value;
};

class HttpSettings {
 public:
  static std::uint8_t MaxConnectionsPerServer();
  static void SetMaxConnectionsPerServer(std::uint8_t count);  // 0 throws OutOfRangeError

  static inline Setting<bool> KeepAliveByDefault{true};
  static inline Setting<bool> CachingDisabledByDefault{false};
  static inline Setting<bool> UseTlsLibraryByDefault{true};
  static inline Setting<bool> MinimizeTcpLatencyByDefault{false};
  static inline Setting<engine::TimeSpan> ConnectTimeout{
      engine::TimeSpan(20 * engine::TimeSpan::TicksPerSecond)};  // to open the socket
  static inline Setting<engine::TimeSpan> RequestTimeout{
      engine::TimeSpan(60 * engine::TimeSpan::TicksPerSecond)};  // from then until the complete response
  static inline Setting<engine::TimeSpan> MaxConnectionIdleTime{
      engine::TimeSpan(20 * engine::TimeSpan::TicksPerSecond)};  // after which an idle connection is closed

  static inline Setting<bool> CookiesEnabled{true};
  static inline Setting<std::int32_t> CookieJarSizeLimit{10 * 1024 * 1024};  // bytes
  static inline Setting<bool> PrivateBrowsing{false};                        // cookies are not written to disk

  // Socket buffer sizes. 0 leaves them to the system, which adapts them; fixed sizes halve the speed of a fast
  // download.
  static inline Setting<std::int32_t> SendBufferSize{0};
  static inline Setting<std::int32_t> ReceiveBufferSize{0};
  static inline Setting<bool> IsQuitting{false};

  static std::shared_ptr<Proxy> DefaultProxy();
  static void SetDefaultProxy(std::shared_ptr<Proxy> proxy);
  static std::shared_ptr<CertificateVerifier> DefaultRequestCertificateVerifier();
  static void SetDefaultRequestCertificateVerifier(std::shared_ptr<CertificateVerifier> verifier);
  // Becomes the first entry of each new request's CertificateValidation.
  using CertificateValidator = std::function<bool(HttpRequest&, const std::vector<Bytes>& chain)>;
  static CertificateValidator DefaultCertificateValidator();
  static void SetDefaultCertificateValidator(CertificateValidator validator);
  static std::shared_ptr<ClientCredentialsProvider> DefaultClientCredentialsProvider();
  static void SetDefaultClientCredentialsProvider(std::shared_ptr<ClientCredentialsProvider> provider);

  static std::shared_ptr<FileSystemService> FileSystem();
  static void SetFileSystem(std::shared_ptr<FileSystemService> fileSystem);

  // The folder that contains cookies and cached responses. Without a provider, or if it fails, this is a folder in the
  // user's data folder, named after the running program.
  static std::string GetRootCacheFolder();
  static void SetRootCacheFolderProvider(std::function<std::string()> provider);

  static std::shared_ptr<LibraryLogger> GetLogger();  // never null; silent after SetLogger(nullptr)
  static void SetLogger(std::shared_ptr<LibraryLogger> logger);
  static FrameUpdateRegistry& GetFrameUpdateRegistry();

  static void Reset();  // for tests: restores all defaults
};

}  // namespace net
