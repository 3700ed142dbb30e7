using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.UI.Menus;

/// <summary>Which version this is.</summary>
public sealed class VersionLabel : Component
{
    protected override void OnEnable()
    {
        if (Get<Label>() is { } label)
        {
            label.Text = "v" + typeof(VersionLabel).Assembly.GetName().Version?.ToString(3);
        }
    }
}
