/*
 * Polls the four lane actions once a frame and passes each press and release on as an event that
 * carries the lane's index. IsDown reads the same action map for whoever wants the held state
 * instead. OnWake fetches that map, so IsDown works only afterwards, and only for lanes 0 to 3.
 */
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;

namespace Corvane.Game.Minigames.Songs;

/// <summary>The keys of the drums.</summary>
public sealed class RhythmLaneInput : Component
{
    public const string Controls = "Rhythm";

    private static readonly string[] s_actions = ["Lane1", "Lane2", "Lane3", "Lane4"];

    [Inject] private UserInterface _interface = null!;

    private ActionMap _keys = null!;

    public event Action<int>? OnLanePressed;

    public event Action<int>? OnLaneReleased;

    public bool IsDown(int lane) => _keys[s_actions[lane]].IsDown;

    protected override void OnWake() => _keys = _interface.Actions[Controls];

    protected override void OnFrame()
    {
        for (int lane = 0; lane < s_actions.Length; lane++)
        {
            InputAction key = _keys[s_actions[lane]];
            if (key.WasPressed)
            {
                OnLanePressed?.Invoke(lane);
            }

            // No else here: if both flags are set in one frame, the press still goes out before
            // the release.
            if (key.WasReleased)
            {
                OnLaneReleased?.Invoke(lane);
            }
        }
    }
}
