using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Player;

namespace Corvane.Soak.Places;

/// <summary>
/// Somebody presses whatever he finds, everywhere, for hours. No input may end the program, raise an error, leave the
/// player stuck or let the game grow.
/// </summary>
internal static class RandomPlay
{
    private const double FrameSeconds = 1.0 / 60.0;
    private const double LongestHang = 2.0, LongestStill = 30.0;
    private const double DifferentPlace = 150.0;
    private const double MostGrowth = 60.0;

    private static readonly Key[] s_held = [Key.W, Key.A, Key.S, Key.D, Key.Q, Key.LeftControl];

    private static readonly Key[] s_pressed =
    [
        Key.Space, Key.Space, Key.E, Key.E, Key.E, Key.LeftShift, Key.LeftShift, Key.Tab, Key.Tab, Key.Escape, Key.Enter, Key.Enter, Key.M, Key.P, Key.I, Key.F,
        Key.Up, Key.Down, Key.Left, Key.Right,
    ];

    public static int Run(double hours, int seed)
    {
        string saves = Directory.CreateTempSubdirectory("corvane-soak-").FullName;
        var chance = new Random(seed);
        double left = hours * 3600.0, first = 0.0, last = 0.0;
        int errors = 0, stuck = 0, runs = 0;
        while (left > 0.0)
        {
            runs++;
            using Host host = CorvaneGame.Create(saves, false, isDeterministic: true, seed: (ulong)(seed + runs));
            host.Log.Written += line =>
            {
                if (line.Level == LogLevel.Error)
                {
                    errors++;
                    Console.WriteLine($"run {runs}, {host.Time.RealNow:0} s: {line.Text}");
                }
            };
            CorvaneGame.Start(host);

            // Nobody listens, and mixing would take most of the time.
            host.Sound.Mixer.IsPaused = true;
            var player = new Player(host, chance);
            for (double end = Math.Min(left, 3600.0); host.Time.RealNow < end && !host.HasQuit;)
            {
                if (player.Play() is { } trouble)
                {
                    stuck++;
                    Console.WriteLine($"run {runs}, {host.Time.RealNow:0} s: {trouble}");
                }
            }

            left -= Math.Max(60.0, host.Time.RealNow);
            if (host.Time.RealNow > 600.0)
            {
                last = PlayedGame.UsedMegabytes();
                first = first == 0.0 ? last : first;
                Console.WriteLine($"{hours - left / 3600.0:0.0} hours: {last:0} MB, {errors} errors, {stuck} times stuck");
            }
        }

        Directory.Delete(saves, true);
        Console.WriteLine($"{hours} hours in {runs} runs with seed {seed}: {errors} errors, {stuck} times stuck, {first:0} MB at first, {last:0} MB at last");
        return errors + stuck == 0 && last - first < MostGrowth ? 0 : 1;
    }

    private sealed class Player(Host host, Random chance)
    {
        private readonly GameManager _game = host.World.Find<GameManager>()!;
        private readonly UserInterface _interface = host.Services.Resolve<UserInterface>()!;
        private readonly SceneSO[] _places = [.. host.Assets.KeysOf<SceneSO>().Select(key => host.Assets.Get<SceneSO>(key)!).Where(scene => !scene.IsMainMenu)];
        private readonly Queue<string> _presses = new();
        private readonly Queue<Key> _releases = new();
        private double _nextPlace = DifferentPlace;
        private Vector3 _place;
        private double _movedAt, _freeAt;

        /// <summary>One frame; tells what is wrong with the player, once each time.</summary>
        public string? Play()
        {
            while (_releases.TryDequeue(out Key released))
            {
                host.Devices.Set(released, false);
            }

            if (chance.Next(12) == 0)
            {
                Press();
            }

            host.Devices.MoveMouse(new Vector2(chance.Next(-25, 26), chance.Next(-6, 7)));
            if (host.Time.RealNow > _nextPlace)
            {
                GoElsewhere();
            }

            host.Frame(FrameSeconds);
            return Trouble();
        }

        private void Press()
        {
            string what;
            switch (chance.Next(10))
            {
                case < 4:
                    Key held = s_held[chance.Next(s_held.Length)];
                    bool isDown = chance.Next(5) > 1;
                    host.Devices.Set(held, isDown);
                    what = (isDown ? "+" : "-") + held;
                    break;
                case < 8:
                    Key pressed = s_pressed[chance.Next(s_pressed.Length)];
                    host.Devices.Set(pressed, true);
                    _releases.Enqueue(pressed);
                    what = pressed.ToString();
                    break;
                default:
                    var button = (MouseButton)chance.Next(2);
                    bool isClicked = !host.Devices.IsDown(button);
                    host.Devices.Pointer = new Vector2(chance.Next(1920), chance.Next(1080));
                    host.Devices.Set(button, isClicked);
                    what = (isClicked ? "+" : "-") + button;
                    break;
            }

            _presses.Enqueue($"{host.Time.RealNow:0.00} {what}");
            if (_presses.Count > 12)
            {
                _presses.Dequeue();
            }
        }

        private void GoElsewhere()
        {
            _nextPlace = host.Time.RealNow + DifferentPlace * (0.5 + chance.NextDouble());
            if (_game is { IsLoading: false, CurrentScene.IsMainMenu: false } && _game.GetPlayer() != null)
            {
                host.World.Find<TimeManager>()?.SetTime(chance.Next(24));
                SceneSO place = _places[chance.Next(_places.Length)];
                if (host.World.CanLoad(place.sceneName))
                {
                    _game.SwitchScene(place, 0, true, chance.Next(2) == 0, null);
                }
            }
            else if (!_game.IsLoading)
            {
                _game.StartGame();
            }
        }

        private string? Trouble()
        {
            PlayerManager? player = _game.GetPlayer()?.Get<PlayerManager>();
            double now = host.Time.Now;
            if (player == null || _game.IsLoading || _interface.TopScreen != null || host.Time.Scale < 0.5f || player.Grounded
                || Vector3.Distance(player.Transform.Position, _place) > 0.02f)
            {
                _place = player?.Transform.Position ?? default;
                _movedAt = now;
            }

            if (player == null || _game.IsLoading || _interface.TopScreen != null || player.IsMovementEnabled || player.IsSitting)
            {
                _freeAt = now;
            }

            string? trouble = player == null ? null
                : now - _movedAt > LongestHang ? "hangs in the air"
                : now - _freeAt > LongestStill ? "can't move"
                : player.Transform.Position.Y < -30f ? "fell out of the world"
                : null;
            if (trouble == null)
            {
                return null;
            }

            _movedAt = _freeAt = now + 60.0;
            Vector3 at = player!.Transform.Position;
            string state = $"{player.StateMachine.CurrentState?.GetType().Name}, fight {player.Combat?.CurrentState}, rolls {player.Dodge?.IsDodging}, speed {player.VerticalVelocity:0.0}";
            trouble = $"the player {trouble} in {_game.CurrentScene?.sceneName} at {at.X:0.0}, {at.Y:0.0}, {at.Z:0.0} ({state}); last keys: {string.Join(", ", _presses)}";
            _game.SwitchScene(_places[0], 0, true, false, null);
            return trouble;
        }
    }
}
