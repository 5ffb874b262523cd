# cmake -DSOURCE=FOLDER -DFILE=commit.cpp -P describe_commit.cmake
#
# Writes the source file that defines CommitDescription. Runs on every build, but touches the file only if its content
# changes, to avoid unnecessary recompilation.
set(text "unknown commit")
if(EXISTS ${SOURCE}/.git)  # Without .git, the folder may be part of another repository.
  # In containers, the folder often belongs to another user. Git refuses to read such a folder unless it is declared
  # safe.
  set(git git --no-optional-locks -c safe.directory=* -C ${SOURCE})
  execute_process(COMMAND ${git} log -1 "--format=commit %h of %cs" OUTPUT_VARIABLE commit
                  OUTPUT_STRIP_TRAILING_WHITESPACE ERROR_QUIET)
  execute_process(COMMAND ${git} status --porcelain OUTPUT_VARIABLE changes ERROR_QUIET)
  if(commit)
    set(text ${commit})
  endif()
  if(changes)
    string(APPEND text ", with uncommitted changes")
  endif()
endif()
file(CONFIGURE OUTPUT ${FILE} CONTENT "extern const char* const CommitDescription;
const char* const CommitDescription = \"${text}\";
" @ONLY)
