using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Kit;
using Corvane.Game.Talk.Trees;

namespace Corvane.Game.Steps;

/// <summary>Lets the picture stand for a while with a line of text on it, or covers it with a colour.</summary>
public sealed class FadeScreenAction : ActionTask
{
    public string text = "";
    public float holdDuration = 1f;
    public Color fadeColor = Color.Clear;
    public Color textColor = Color.White;
    public float fadeDuration = 0.5f;

    /// <summary>The hour that it becomes while nothing is seen. With 0 no time passes.</summary>
    public float until;

    /// <summary>Whether what follows begins while all is black. Behind a picture that stands it always does: that passes over into it.</summary>
    public bool goesOnInDark;

    private FadeUI? _fadeUI;

    public override string Summary => $"🔲 Fade{(text.Length > 0 ? $" \"{text}\"" : "")} ({holdDuration}s)";

    protected override void Execute()
    {
        _fadeUI = Host.World.Find<FadeUI>();
        if (_fadeUI == null)
        {
            Fail("FadeUI not found in scene!");
            return;
        }

        _fadeUI.Show(Host.Texts.Has(text) ? Host.Texts.Get(text) : text, holdDuration, goesOnInDark ? Color.Black : fadeColor, textColor, OnCovered);
    }

    private void OnCovered()
    {
        if (until > 0f && Service<TimeManager>() is { } time && time.CurrentTime < until)
        {
            time.SetTime(until);
        }

        if (goesOnInDark || fadeColor.A <= 0f)
        {
            EndAction();
        }
    }

    protected override void OnFrame()
    {
        if (_fadeUI.IsAlive() ? !_fadeUI.IsFading : ElapsedTime >= fadeDuration + holdDuration + fadeDuration)
        {
            EndAction();
        }
    }
}
