// The two arrays in which a caller's record keeps the settings of a solve and its figures. Their order is known to the
// callers of workers.
#pragma once

#include <cstdint>

#include "linalg/sparse/solver.hpp"

namespace xel::sparse {

// How far a record has come.
enum class Stage : Integer { none = 0, prepared = 1, solving = 2, ended = 3 };

// The numbers of the methods, which count for each kind of matrices alone.
enum class GeneralMethod : Integer { gmres = 1, cgs = 2, bicgstab = 3 };
enum class SymmetricMethod : Integer { conjugate_gradients = 1, lanczos = 2 };

// How many elements a solve needs in its work.
std::int64_t work_length(GeneralMethod method, const Settings& settings);
std::int64_t work_length(SymmetricMethod method, const Settings& settings);

// The tolerance that stands for what a caller passes.
double tolerance_for(double tol);

class SavedSettings {
public:
    static constexpr int size = 20;  // of each array

    SavedSettings(Integer integers[], double reals[]) : integers_(integers), reals_(reals) {}
    explicit SavedSettings(Xel_Sparse_Comm& comm) : SavedSettings(comm.settings.integers, comm.settings.reals) {}

    // Stores the settings of a solve that can begin.
    void store(Kind kind, Integer method, std::int64_t work_length, const Settings& settings, double anorm,
               double sigmax) const;
    void clear() const;
    void copy(const SavedSettings& from) const;

    Stage stage() const { return Stage{integers_[0]}; }
    void go_to(Stage stage) const { integers_[0] = static_cast<Integer>(stage); }
    Integer method() const { return integers_[1]; }
    Integer work_length() const { return integers_[10]; }  // the largest Integer for all that are longer
    Request last_request() const { return Request{integers_[11]}; }
    bool has_figures() const { return stage() == Stage::ended || last_request() == Request::pause; }

    Settings settings(Kind kind) const;
    Figures figures() const;
    void store(const Figures& figures, Request request) const;

private:
    Integer* integers_;
    double* reals_;
};

constexpr Kind kind_of(GeneralMethod) { return Kind::general; }
constexpr Kind kind_of(SymmetricMethod) { return Kind::symmetric; }

// Prepares a solve. The norm of A and the largest singular value are zero where they aren't known.
template <class Method>
void prepare_solve(Xel_Sparse_Comm& comm, Method method, const Settings& settings, double anorm, double sigmax)
{
    const Kind kind = kind_of(method);
    comm.kind = static_cast<Integer>(kind);
    SavedSettings(comm).store(kind, static_cast<Integer>(method), work_length(method, settings), settings, anorm,
                              sigmax);
}

}  // namespace xel::sparse
