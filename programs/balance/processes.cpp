/*
 * Runs each piece of work in a forked child process, which sends JSON or an error text back
 * through a pipe. RunInProcesses tops up the running workers, polls their pipes and collects text
 * until a pipe ends, and only then waits for that child. After an error it starts no more
 * children, but still drains and reaps those that run.
 */
#include "processes.h"

#include <fmt/core.h>
#include <poll.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>

namespace {

// A process that sends its result, or the text of an error, through a pipe.
class Worker {
public:
  Worker(size_t index, const std::function<Json(size_t)>& work) : index(index) {
    int ends[2];
    if (pipe(ends)) throw Error(fmt::format("Can't create a pipe: {}", std::strerror(errno)));
    process = fork();
    // Only the child gets 0 from `fork`. Run never returns, so the rest of the constructor belongs
    // to the parent.
    if (process == 0) Run(work, ends[1]);
    // The parent must close its copy of the writing end. Otherwise the pipe would never report its
    // end, and Read would wait forever.
    close(ends[1]);
    output = ends[0];
    if (process > 0) return;
    close(output);
    throw Error(fmt::format("Can't create a process: {}", std::strerror(errno)));
  }

  size_t Index() const { return index; }
  int Output() const { return output; }

  // Reads what has arrived. Returns false at the end.
  bool Read() {
    char buffer[65536];
    ssize_t size = read(output, buffer, sizeof buffer);
    if (size > 0) text.append(buffer, size_t(size));
    // An interrupted read isn't the end, so the caller polls again.
    return size > 0 || (size < 0 && errno == EINTR);
  }

  // Waits until the process has ended, and returns its result.
  Json Finish() {
    close(output);
    int status = 0;
    while (waitpid(process, &status, 0) < 0 && errno == EINTR) continue;
    if (WIFSIGNALED(status)) throw Error(fmt::format("A process was ended by signal {}", WTERMSIG(status)));
    // After a failure, `text` holds the child's error message instead of JSON.
    if (WEXITSTATUS(status) != EXIT_SUCCESS) throw Error(text.empty() ? "A process failed without a message" : text);
    return Json::Parse(text, "the result of a process");
  }

private:
  // Ends without destructors and without writing buffered output, because both belong to the original process.
  [[noreturn]] void Run(const std::function<Json(size_t)>& work, int pipe) const {
    int status = EXIT_SUCCESS;
    std::string result;
    try {
      result = work(index).Write();
    } catch (const std::exception& error) {
      result = error.what();
      status = EXIT_FAILURE;
    }
    // A write may accept only part of the data, and blocks while the pipe is full. That's why the
    // parent reads to the end before it waits for the child.
    for (size_t sent = 0; sent < result.size();) {
      ssize_t size = write(pipe, result.data() + sent, result.size() - sent);
      if (size < 0 && errno != EINTR) std::_Exit(EXIT_FAILURE);
      if (size > 0) sent += size_t(size);
    }
    std::_Exit(status);
  }

  // There is no destructor that closes or waits, so the vector can relocate workers freely. Finish
  // must be called once for each.
  size_t index;
  pid_t process = -1;
  int output = -1;
  std::string text;
};

}  // namespace

std::vector<Json> RunInProcesses(size_t count, int processes, const std::function<Json(size_t)>& work) {
  std::vector<Json> results(count);
  std::vector<Worker> workers;
  std::exception_ptr error;
  auto attempt = [&](const auto& action) {
    try {
      action();
    } catch (...) {
      if (!error) error = std::current_exception();
    }
  };
  size_t next = 0;
  while (true) {
    // A limit below 1 counts as 1.
    while (!error && next < count && workers.size() < size_t(std::max(1, processes)))
      attempt([&] { workers.emplace_back(next++, work); });
    if (workers.empty()) break;
    std::vector<pollfd> outputs;
    for (const Worker& worker : workers) outputs.push_back({.fd = worker.Output(), .events = POLLIN, .revents = 0});
    if (poll(outputs.data(), outputs.size(), -1) < 0) continue;  // Interrupted by a signal.
    // Goes backwards, so that erasing a worker doesn't shift those still to be visited, and
    // `outputs[i]` keeps matching `workers[i]`.
    for (size_t i = workers.size(); i-- > 0;) {
      // A closed pipe also sets `revents`, so Read gets to see the end.
      if (outputs[i].revents == 0 || workers[i].Read()) continue;
      attempt([&] { results[workers[i].Index()] = workers[i].Finish(); });
      workers.erase(workers.begin() + std::ptrdiff_t(i));
    }
  }
  if (error) std::rethrow_exception(error);
  return results;
}
