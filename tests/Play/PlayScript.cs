/*
 * Runs the game without a player: Play makes the host, takes the lines one by one and hands each
 * to Do, which turns it into input, waiting or a question to the game. Time passes in PlayFrame,
 * which steers the wanderer, steps the host, measures, and lets diaries and window follow; waiting
 * is reckoned in the game's seconds, not the clock's. A failed step is noted in _failures and the
 * next one is played all the same. At the end the game is told to quit, and the PlayResult is made
 * before the script is disposed.
 */
using System.Diagnostics;
using System.Globalization;
using System.Numerics;
using Corvane.Desktop;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Start;
using Corvane.Play.Expressions;
using Corvane.Play.Listening;
using Corvane.Play.Meeting;

namespace Corvane.Play;

/// <summary>Plays the real game by a list of steps, one a line.</summary>
public sealed partial class PlayScript : IDisposable
{
    /// <summary>In a window every so many frames are shown; the game steps the same either way.</summary>
    private const int FramesForEachPicture = 6, FramesWhileFilming = 90;

    /// <summary>
    /// The most frames that a click waits for its control to be seen.
    /// </summary>
    private const int FramesToAppear = 10;

    /// <summary>
    /// With frames of a sixtieth of a second a button is down for three of them.
    /// </summary>
    private const float PressSeconds = 0.05f;

    /// <summary>A line that changes how the game starts: with the scenes that quests begin with, and with what beginners are told.</summary>
    private const string TellStory = "story";

    private readonly PlayOptions _options;
    private readonly TextWriter _output;
    /// <summary>
    /// Dispose deletes this folder if the options named none.
    /// </summary>
    private readonly string _saves;
    private readonly Host _host;
    private readonly LiveGame _game;
    private readonly GameWindow? _window;
    /// <summary>
    /// The number of held pictures at the last look; PlayFrame draws when it has changed.
    /// </summary>
    private int _held;
    private readonly List<string> _failures = [];
    private readonly Stopwatch _clock = Stopwatch.StartNew();
    private readonly List<double> _milliseconds = new(4096);
    private readonly Wanderer _wanderer;
    private readonly SoundDiary? _sounds;
    private readonly PictureTimes? _times;
    /// <summary>
    /// The line as the script has it. Steps that Do calls for itself don't change it, so a slow
    /// picture is told under the line that caused it.
    /// </summary>
    private string _step = "";
    private readonly MetParts? _met;
    private Diary? _diary;
    private BodyDiary? _bodies;
    private PostureDiary? _postures;
    private ViewDiary? _views;
    private FightDiary? _fights;
    private ViewSheet? _sheet;
    private bool _isWandering;
    private string _film = "";
    private float _filmSeconds;
    private double _nextPicture;
    /// <summary>
    /// Counts on from one film to the next, so numbers don't begin again at 0001.
    /// </summary>
    private int _pictures;
    /// <summary>
    /// What this thread allocated during the host's frames; with the number of frames it gives the
    /// mean in the result.
    /// </summary>
    private long _bytes;
    private long _framesWithoutBytes;

    /// <summary>The steps that are being repeated come for the last time.</summary>
    private bool _isLeaving;

    private PlayScript(PlayOptions options, TextWriter output, bool tellsStory)
    {
        _options = options;
        _output = output;
        _saves = options.SavesFolder ?? Directory.CreateTempSubdirectory("corvane-play-").FullName;
        _host = CorvaneGame.Create(_saves, isDeveloper: true, isDeterministic: true, options.Seed);
        if (options.Today is { } today)
        {
            // The day goes on with the game's seconds, so it doesn't depend on how fast the script
            // is played.
            _host.Calendar.Source = () => today.AddSeconds(_host.Time.RealNow);
        }

        _times = options.TimesPictures ? new PictureTimes() : null;
        _game = new LiveGame(_host);
        // Before the start, so that errors logged while the game starts count as failures too.
        _host.Log.Written += Tell;
        _wanderer = new Wanderer(_host);
        _host.Services.Bind(_wanderer);
        _window = options.HasWindow ? new GameWindow(_host, null) : null;
        CorvaneGame.Start(_host, tellsStory);
        if (options.SoundsFolder is { } sounds)
        {
            _host.Services.Bind(_sounds = new SoundDiary(_host, sounds));
            _host.Services.Bind(_sounds.Music);
        }

        _met = options.MetFile is { } met ? new MetParts(_host, met) : null;

        // The window opens on this frame, so nobody sees how long it takes.
        _host.Frame(0.0);
    }

    public static PlayResult PlayFile(string file, PlayOptions options, TextWriter output) => Play(File.ReadAllLines(file), options, output);

    public static PlayResult Play(IReadOnlyList<string> lines, PlayOptions options, TextWriter output) =>
        Play([.. lines], null, options, output);

    /// <summary>Does each step as soon as it is written; between two steps the game stands still.</summary>
    public static PlayResult PlayAsWritten(TextReader written, PlayOptions options, TextWriter output) => Play([TellStory], written, options, output);

    private static PlayResult Play(List<string> lines, TextReader? written, PlayOptions options, TextWriter output)
    {
        // The game needs to know about the story before it starts, so all lines are searched for
        // it beforehand. Where steps are still being written that can't be done, which is why
        // PlayAsWritten puts the line in itself.
        using var script = new PlayScript(options, output, lines.Any(static line => line.Trim() == TellStory));
        var repeats = new Stack<(int First, double Until)>();
        // A written line is read only when the list is used up, and is added to it; so "end" can
        // go back to lines that were read long ago.
        for (int i = 0; i < lines.Count || Reads(written, lines); i++)
        {
            // Whatever follows a # is a remark, inside quotes as well.
            string step = lines[i].Split('#')[0].Trim();
            if (step.Length == 0)
            {
                continue;
            }

            if (step.StartsWith("repeat ", StringComparison.Ordinal))
            {
                // Remembers its own line and the game time at which no further round may begin.
                repeats.Push((i, script._host.Time.RealNow + Seconds(step["repeat ".Length..])));
                continue;
            }

            if (step == "end")
            {
                (int first, double until) = repeats.Pop();
                // The time is looked at only here, so the steps are done at least once and a round
                // is never cut short. With "repeat 10s" and steps of 4 s the rounds end at 4, 8
                // and 12 s: three in all.
                if (script._host.Time.RealNow < until && !script._isLeaving)
                {
                    repeats.Push((first, until));
                    // The loop's i++ then leads to the line after "repeat", so the time isn't set
                    // anew.
                    i = first;
                }

                // Taken back at the first "end", so "leave" ends the innermost repetition and no
                // outer one.
                script._isLeaving = false;
                continue;
            }

            try
            {
                script._step = step;
                script.Do(step);
            }
            catch (Exception problem) when (problem is FormatException or InvalidOperationException or TimeoutException or ArgumentException or IOException or System.Reflection.TargetInvocationException or System.Reflection.TargetException)
            {
                // What was called by reflection wraps its exception, and the inner one says what
                // really happened. Lines are counted from 1.
                string failure = $"line {i + 1}: {step} — {(problem.InnerException ?? problem).Message}";
                script._failures.Add(failure);
                output.WriteLine("FAILED " + failure);
            }

            if (written != null)
            {
                output.WriteLine($"{script._host.Time.RealNow:0.0} s: {step}");
                // Whoever writes the steps waits for this answer before the next one, so it
                // mustn't stay in a buffer.
                output.Flush();
            }
        }

        // Before the result is made, since quitting can still add failures and takes time that
        // counts.
        script.End();
        script._met?.Keep();
        if (script._times != null)
        {
            output.WriteLine(script._times);
        }

        // Max keeps a script without frames from dividing by zero; both figures are 0 then.
        return new PlayResult(script._failures, script._clock.Elapsed.TotalSeconds, script._milliseconds,
            (double)script._bytes / Math.Max(1, script._milliseconds.Count), (double)script._framesWithoutBytes / Math.Max(1, script._milliseconds.Count))
        { Pictures = script._times };
    }

    private static bool Reads(TextReader? written, List<string> lines)
    {
        // Waits until a line is there, and meanwhile no frame is played. Without a reader, or at
        // its end, the script is over.
        if (written?.ReadLine() is not { } line)
        {
            return false;
        }

        lines.Add(line);
        return true;
    }

    public void Dispose()
    {
        _sounds?.Dispose();
        _window?.Dispose();
        // Unhooked before the host goes, so that what it logs on its way out is no longer added to
        // the failures.
        _host.Log.Written -= Tell;
        _host.Dispose();
        if (_options.SavesFolder == null)
        {
            // Last, when the host that saves there has been disposed; a folder from the options
            // stays.
            Directory.Delete(_saves, true);
        }
    }

    private void Resize(int width, int height)
    {
        _window?.Resize(width, height);
        // Also without a window, so that a script can try layouts for any size; the frame after it
        // lets the game take up the new one.
        _host.Services.Resolve<UserInterface>()!.Resize(width, height);
        PlayFrame();
    }

    private void Do(string step)
    {
        // The first word chooses the step. The rest is kept whole for expressions and names with
        // blanks, and cut into parts for steps that take single words.
        string[] words = step.Split(' ', 2, StringSplitOptions.TrimEntries);
        string rest = words.Length > 1 ? words[1] : "";
        string[] parts = rest.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        switch (words[0])
        {
            case "press":
                ButtonName pressed = ButtonName.Read(rest);
                pressed.Set(_host.Devices, true);
                PlaySeconds(PressSeconds);
                pressed.Set(_host.Devices, false);
                // A frame with the button up, so that the game sees it released before the next
                // step.
                PlayFrame();
                break;
            case "hold":
                ButtonName held = ButtonName.Read(parts[0]);
                held.Set(_host.Devices, true);
                // "hold W 2s" lets go by itself; "hold W" keeps the button down through the
                // following steps until "release W".
                if (parts.Length > 1)
                {
                    PlaySeconds(Seconds(parts[1]));
                    held.Set(_host.Devices, false);
                }

                PlayFrame();
                break;
            case "release":
                ButtonName.Read(rest).Set(_host.Devices, false);
                PlayFrame();
                break;
            case "click":
                Click(rest.Trim('"'));
                break;
            case "resize":
                Resize(int.Parse(parts[0], CultureInfo.InvariantCulture), int.Parse(parts[1], CultureInfo.InvariantCulture));
                break;
            case "look":
                Look(Number(parts[0]), Number(parts[1]));
                break;
            case "tilt":
                Tilt(parts[0] == "right", Number(parts[1]), Number(parts[2]));
                // With a time the stick goes back to the middle afterwards; without one it stays
                // tilted until the next "tilt".
                if (parts.Length > 3)
                {
                    PlaySeconds(Seconds(parts[3]));
                    Tilt(parts[0] == "right", 0f, 0f);
                }

                PlayFrame();
                break;
            case "move" when parts is ["pointer", var x, var y]:
                _host.Devices.Pointer = new Vector2(Number(x), Number(y));
                PlayFrame();
                break;
            // The order of these cases matters: "until" and a number of frames have to be asked
            // for before the plain "wait" further down, which reads all the rest as a time.
            case "wait" when parts is ["until", ..]:
                WaitUntil(rest["until".Length..].Trim());
                break;
            case "wait" when parts is [var count, "frames" or "frame"]:
                for (int i = int.Parse(count, CultureInfo.InvariantCulture); i > 0; i--)
                {
                    PlayFrame();
                }

                break;
            case "wander" when parts is ["until", ..]:
                Wander(FightingSkill.Steady, rest);
                break;
            // Stands before the case with a manner, which would take "curiously" for the name of a
            // skill.
            case "wander" when parts is ["curiously", "until", ..]:
                _wanderer.IsCurious = true;
                Wander(FightingSkill.Steady, rest["curiously".Length..].Trim());
                break;
            case "wander" when parts is ["slowly", ..]:
                // Notes the leisure and reads the line again without the word, so "wander slowly
                // curiously until …" works too. Wander takes both back when it ends.
                _wanderer.HasTime = true;
                Do("wander " + rest["slowly".Length..].Trim());
                break;
            case "wander" when parts is [var manner, "until", ..]:
                Wander(FightingSkill.Named(manner), rest[manner.Length..].Trim());
                break;
            case "gamepad":
                _wanderer.HasPad = true;
                break;
            case "bodies":
                _host.Services.Bind(_bodies = new BodyDiary(_host));
                break;
            case "postures":
                _host.Services.Bind(_postures = new PostureDiary(_host));
                break;
            case "fights":
                _host.Services.Bind(_fights = new FightDiary(_host));
                break;
            case "views":
                _host.Services.Bind(_views = new ViewDiary(_host));
                break;
            case "diary":
                _host.Services.Bind(_diary = new Diary(_host));
                _wanderer.WasQuiet = _diary.NoteQuiet;
                break;
            case "listen":
                _sounds?.Enter(rest);
                break;
            case "meet":
                _wanderer.Friend = parts[0];
                // "meet X 90s" becomes "wander until … 90s", and "meet X manner 90s" becomes
                // "wander manner until … 90s". The friend is set before, as Wander only clears it
                // at the end.
                Do($"wander {(parts.Length > 2 ? parts[1] : "")} until TalkDays.HasInteractedToday(\"{parts[0]}\") and not DialogueScreen {parts[^1]}");
                break;
            case "go":
                _wanderer.Place = Visitor.Find(_host, parts[0]);
                Wander(FightingSkill.Steady, $"until Wanderer.IsThere {(parts.Length > 1 ? parts[1] : "60s")}");
                break;
            // Begins with the next frame, as the time for the next picture is set to 0. "film"
            // with a name alone ends the filming.
            case "film":
                (_film, _filmSeconds, _nextPicture) = (parts[0], parts.Length > 1 ? Seconds(parts[1]) : 0f, 0);
                break;
            case "sheet":
                // Saves the sheet before it, which would be lost when the field gets the new one.
                KeepSheet();
                _sheet = new ViewSheet(_host, _window ?? throw new InvalidOperationException("a sheet of views needs --window"), rest, _options.PicturesFolder);
                _wanderer.LooksOn = () => _sheet.IsLooking;
                break;
            case "by":
                _hand = rest is "keys" or "mouse" or "gamepad" ? rest : throw new FormatException($"screens are worked by keys, mouse or gamepad, not by '{rest}'");
                break;
            case "open":
                Open(rest);
                break;
            case "choose":
                Choose(rest.Trim('"'));
                break;
            case "turn":
                TurnPage();
                break;
            case "back":
                LeaveScreen();
                break;
            case "proofread":
                Proofread();
                break;
            case "try":
                TryPress();
                break;
            // Cut at the first " then " alone, so what follows can be another "if". Without a
            // "then" the line falls through to the unknown steps.
            case "if" when rest.Split(" then ", 2) is [var condition, var then]:
                if (ExpressionReader.Read(condition).IsTrue(_game))
                {
                    Do(then);
                }

                break;
            // Nothing is left to do: Play has looked for this line before the game started.
            case TellStory:
                break;
            case "visit":
                var spot = Visitor.SetOut(_host, rest);
                // Gives the journey time to begin; if loading hadn't started yet, the wait below
                // would be over at once.
                PlaySeconds(0.2f);
                WaitUntil("not GameManager.IsLoading 60s");
                Visitor.StandBefore(_host, spot);
                PlaySeconds(1.5f);
                break;
            case "stand":
                var place = Visitor.SetOut(_host, parts[0], new Vector3(Number(parts[1]), 0f, Number(parts[2])), Number(parts[3]));
                PlaySeconds(0.2f);
                WaitUntil("not GameManager.IsLoading 60s");
                Visitor.Stand(_host, place);
                PlaySeconds(1.5f);
                break;
            case "leave":
                // The steps down to "end" are still done; only then is the repetition over.
                _isLeaving = true;
                break;
            case "wait":
                PlaySeconds(Seconds(rest));
                break;
            case "picture":
                TakePicture(rest);
                break;
            case "expect":
                Expression expected = ExpressionReader.Read(rest);
                if (!expected.IsTrue(_game))
                {
                    throw new InvalidOperationException(Explain(expected));
                }

                break;
            case "print":
                _output.WriteLine($"{rest}: {Expression.Text(ExpressionReader.Read(rest).Value(_game))}");
                break;
            case "set":
                // Cut at the first equals sign, and the right side is worked out before the left
                // is set, so a value can be reckoned from itself. Without a sign the cut throws an
                // ArgumentException, which counts as a failed step.
                int equals = rest.IndexOf('=');
                ExpressionReader.Read(rest[..equals]).Set(_game, ExpressionReader.Read(rest[(equals + 1)..]).Value(_game));
                break;
            case "call":
                // Worked out for what it does; the value is dropped.
                ExpressionReader.Read(rest).Value(_game);
                break;
            default:
                throw new FormatException($"there is no step '{words[0]}'");
        }
    }

    private void Wander(FightingSkill skill, string until)
    {
        (_wanderer.Skill, _isWandering) = (skill, true);
        try
        {
            WaitUntil(until["until".Length..].Trim());
        }
        finally
        {
            // Also after a timeout, so that the next step doesn't find a wanderer who still steers
            // or still has somebody to meet. The skill and the gamepad aren't taken back.
            _isWandering = _wanderer.IsCurious = _wanderer.HasTime = false;
            _wanderer.Friend = null;
            _wanderer.Place = null;
            _wanderer.Rest();
        }
    }

    private void Click(string name)
    {
        if (!_host.Services.Resolve<UserInterface>()!.IsCursorFree)
        {
            throw new InvalidOperationException("there is no cursor to click with");
        }

        // A loading screen goes a moment after the loading is over.
        for (int i = 0; i < FramesToAppear && !ControlName.IsSeen(_host, name); i++)
        {
            PlayFrame();
        }

        Click(ControlName.Find(_host, name));
    }

    private void Click(Vector2 point)
    {
        // The pointer gets a frame of its own, so that the game finds it over the control before
        // the button goes down.
        _host.Devices.Pointer = point;
        PlayFrame();
        _host.Devices.Set(MouseButton.Left, true);
        PlaySeconds(PressSeconds);
        _host.Devices.Set(MouseButton.Left, false);
        PlayFrame();
    }

    private void Look(float right, float up)
    {
        // A bare symbol means that the name led to nothing in the game, and then 5 is taken.
        double sensitivity = ExpressionReader.Read("SettingManager").Value(_game) is Expression.Symbol
            ? 5.0
            : Convert.ToDouble(ExpressionReader.Read("SettingManager.CameraSensitivity").Value(_game), CultureInfo.InvariantCulture);
        // With a sensitivity of 5 a count turns by 0.1 degrees, so "look 90 0" moves the mouse by
        // 900 counts. A setting of 20 is reckoned as 5.
        float degreesForCount = 0.02f * (float)(sensitivity == 20.0 ? 5.0 : sensitivity);

        // The game leaves out the first movement after it has caught the mouse.
        _host.Devices.MoveMouse(new Vector2(0.001f, 0f));
        PlayFrame();
        _host.Devices.MoveMouse(new Vector2(right, up) / degreesForCount);
        PlayFrame();
    }

    private void Tilt(bool isRight, float x, float y)
    {
        // Plays no frame itself: the caller does, and the axes keep their values until they are
        // set again.
        _host.Devices.SetPad(0, true);
        _host.Devices.Set(0, isRight ? PadAxis.RightX : PadAxis.LeftX, x);
        _host.Devices.Set(0, isRight ? PadAxis.RightY : PadAxis.LeftY, y);
    }

    private void WaitUntil(string text)
    {
        int last = text.LastIndexOf(' ');
        // The last word is a limit if it is a number with an s: "A.B > 3 5s" waits 5 s for "A.B >
        // 3". Any other last word belongs to the condition, and the limit is 30 s.
        float limit = last > 0 && text[^1] == 's' && float.TryParse(text[(last + 1)..^1], CultureInfo.InvariantCulture, out float given) ? given : 0f;
        Expression condition = ExpressionReader.Read(limit > 0f ? text[..last] : text);
        limit = limit > 0f ? limit : 30f;
        // Asked before the first frame, so a condition that holds already costs no time; it is
        // read once and worked out anew for each frame.
        for (double end = _host.Time.RealNow + limit; !condition.IsTrue(_game);)
        {
            if (_host.Time.RealNow >= end)
            {
                throw new TimeoutException($"not within {limit} s: {Explain(condition)}");
            }

            PlayFrame();
        }
    }

    /// <summary>
    /// For a comparison both sides are told as they are now: where "A.B &gt; 5" fails, "3 &gt; 5"
    /// says more than that it is false. For "and", "or" and all without a right side the value
    /// itself is told.
    /// </summary>
    private string Explain(Expression expression) => expression is Expression.Operation { Right: { } right, Sign: not ("and" or "or") } operation
        ? $"{Expression.Text(operation.Left.Value(_game))} {operation.Sign} {Expression.Text(right.Value(_game))}"
        : $"it is {Expression.Text(expression.Value(_game))}";

    private void TakePicture(string name)
    {
        if (_window == null)
        {
            // Only told and not a failure, so that a script with pictures can also be played
            // without a window.
            _output.WriteLine($"no picture '{name}': it needs --window");
            return;
        }

        string path = Path.Combine(_options.PicturesFolder, name + ".png");
        _window.SavePicture(path);
        _output.WriteLine($"picture {path}");
    }

    private void PlaySeconds(float seconds)
    {
        // The millionth of a second makes up for rounding: if three sixtieths add up to a hair
        // less than 0.05, there is still no fourth frame.
        for (double end = _host.Time.RealNow + seconds - 1e-6; _host.Time.RealNow < end;)
        {
            PlayFrame();
        }
    }

    private void PlayFrame()
    {
        // Ends the step that is waiting, as a game that has quit can't bring about what it waits
        // for.
        if (_host.HasQuit)
        {
            throw new InvalidOperationException("the game has quit");
        }

        if (_isWandering)
        {
            // Before the frame, so that the game gets this input in the same step.
            _wanderer.Steer();
        }

        // Taken before the frame is stepped, so it shows the game as the last one left it.
        if (_filmSeconds > 0f && _window != null && _host.Time.RealNow >= _nextPicture)
        {
            _nextPicture = _host.Time.RealNow + _filmSeconds;
            TakePicture($"{_film}-{++_pictures:0000}");
        }

        long bytes = GC.GetAllocatedBytesForCurrentThread();
        double waited = _host.WaitedMilliseconds;
        _times?.Begin();
        long start = Stopwatch.GetTimestamp();
        _host.Frame(_options.FrameSeconds);

        // What other threads do beside the frames of a player's game doesn't count.
        double milliseconds = Stopwatch.GetElapsedTime(start).TotalMilliseconds - (_host.WaitedMilliseconds - waited);
        // Taken before the diaries write, so that their own notes don't count as the game's.
        bytes = GC.GetAllocatedBytesForCurrentThread() - bytes;
        _diary?.Write();
        _bodies?.Write();
        _postures?.Write();
        _views?.Write();
        _fights?.Write();
        _met?.Look();
        _sheet?.Watch();
        _sounds?.Write();
        _bytes += bytes;
        _framesWithoutBytes += bytes == 0 ? 1 : 0;
        _milliseconds.Add(milliseconds);
        // Draws out of turn as soon as the number of held pictures changes, even where only
        // asked-for pictures are drawn.
        if (_window != null && _host.Services.Resolve<UserInterface>()!.PicturesHeld is var held && held != _held)
        {
            // What stands until the next place or hour is there is the picture of just this moment.
            _held = held;
            _window.Draw();
        }

        if (_times != null)
        {
            // Within Begin and End, so that drawing counts for the picture. A window is taken for
            // granted here: TimesPictures needs HasWindow.
            _window!.Draw();
            GameManager game = _host.Services.Resolve<GameManager>()!;
            // The street is a scene without echo that isn't the menu. A picture stays covered
            // while the loading canvas stands, which can be longer than the loading itself.
            _times.End(game.CurrentScene is { echoSeconds: 0f, IsMainMenu: false }, game is { IsLoading: true } or { loadingCanvas.Object.ActiveSelf: true }, _host.Time.RealNow, _step);
        }
        else if (!_options.DrawsOnlyPictures && _milliseconds.Count % (_filmSeconds > 0f || _sheet != null ? FramesWhileFilming : FramesForEachPicture) == 0)
        {
            _window?.Draw();
        }
    }

    private void KeepSheet()
    {
        // Called when another sheet begins and at the end of the script, so the last one is kept
        // too.
        if (_sheet != null)
        {
            _output.WriteLine(_sheet.Save());
        }
    }

    private void End()
    {
        KeepSheet();
        _host.Quit();
        // Steps the host directly, since PlayFrame refuses a game that has quit and would count
        // these frames. The short sleep leaves other threads time to finish; after 600 frames it
        // is given up.
        for (int i = 0; i < 600 && !_host.HasQuit; i++)
        {
            _host.Frame(_options.FrameSeconds);
            Thread.Sleep(_host.HasQuit ? 0 : 1);
        }

        if (!_host.HasQuit)
        {
            _failures.Add("the game doesn't end");
        }
    }

    private void Tell(LogLine line)
    {
        // An error in the log is a failure by itself, so a script can fail though all its steps
        // held. Warnings are only written out, and plain information is left away.
        if (line.Level == LogLevel.Error)
        {
            _failures.Add($"frame {line.Frame}: error in the log: {line.Text}");
        }

        if (line.Level != LogLevel.Info)
        {
            _output.WriteLine($"{line.Level}: {line.Text}");
        }
    }

    private static float Number(string text) => float.Parse(text, CultureInfo.InvariantCulture);

    /// <summary>
    /// The s is demanded, so that a number of frames can't pass for a time: "0.5s" is 0.5, and "30"
    /// throws.
    /// </summary>
    private static float Seconds(string text) => text.EndsWith('s') ? Number(text[..^1]) : throw new FormatException($"'{text}' is no time; write it like 2s");
}
