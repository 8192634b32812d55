// How the workers, whose options are letters and whose outcome is a number, go through the same functions as the public
// ones.
#pragma once

#include <cstring>
#include <initializer_list>

#include "frame/report.hpp"
#include "stats/regression/argument_checks.hpp"

namespace xel::stats {

// W for weights, U for none; others are refused.
inline bool weight_letter(const char* letter, const double*& weights)
{
    if (is_letter(letter, "u")) weights = nullptr;
    return is_letter(letter, "uw");
}

class WorkerResult {
public:
    explicit WorkerResult(const char* worker) : report_(worker, &record_) {}
    WorkerResult(const WorkerResult&) = delete;
    WorkerResult& operator=(const WorkerResult&) = delete;

    const Report& report() const { return report_; }
    Integer code() const { return record_.code; }
    // Copies what went wrong, for a worker that hands it on.
    void copy_to(XelError& err) const
    {
        err.code = record_.code;
        std::memcpy(err.message, record_.message, sizeof err.message);
    }
    // The number that the worker returns: 0 for success; 2 for the first set of codes, 3 for the next one and so on; 1
    // for all others.
    Integer number(std::initializer_list<std::initializer_list<Integer>> sets) const
    {
        if (!record_.failed()) return 0;
        Integer number = 2;
        for (const auto& set : sets) {
            for (const Integer code : set)
                if (code == record_.code) return number;
            ++number;
        }
        return 1;
    }

private:
    SilentError record_;
    Report report_;
};

}  // namespace xel::stats
